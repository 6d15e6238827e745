import { onBeforeUnmount, ref, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticlesV3, type ExtJson } from '@/backend/operations'
import { uploadMedia } from '@/backend/upload'
import { unchanged, updateUserExt } from '@/backend/userData'
import { toast, whileLoading } from '@/platform/dialogs'
import { isAddress, matrixPictures } from '@/records/matrixPictures'
import { store as session } from '@/session/store'
import { maskSheet } from '@/sheets/core/cellHtml'
import type { Sheet } from '@/sheets/core/model'
import { responseMatrix } from './responseMatrix'
import type { SheetDocument } from './sheetDocument'

/** How many different matrices this person's documents show. */
async function countPictures(): Promise<number> {
  const { token, uid } = session
  const query = { token, uid, orderBy: 'newer', page: 1, pageSize: 10000 } as const
  const answer = await answered(cmsArticlesV3(query))
  const articles = isOk(answer) ? answer.data.result : []
  return matrixPictures(articles).length
}

/** Counts one matrix more; who has no count yet gets that of all there are. */
async function countMatrix() {
  let all = 0
  const add = (ext: ExtJson) => {
    if (ext.juzhenNum === undefined && !all) return unchanged
    ext.juzhenNum = ext.juzhenNum === undefined ? all : Number(ext.juzhenNum) + 1
    all = -1
  }
  await updateUserExt(add)
  if (all < 0) return
  all = await countPictures()
  if (all) await updateUserExt(add)
}

/** The picture of a document that sums up a group of its sheets: shown, made anew, stored and counted. */
export function useMatrix({ opened, record, param }: SheetDocument) {
  /** The stored picture, and the one that shows: a new one shows before it is stored. */
  const juzhenPic = ref('')
  const juzhenPic1 = ref('')
  const release = () => URL.revokeObjectURL(juzhenPic1.value)

  watch(
    () => opened.value?.article.video,
    (video = '') => {
      release()
      juzhenPic.value = juzhenPic1.value = isAddress(video) ? video : ''
    },
    { immediate: true },
  )
  onBeforeUnmount(release)

  async function make(sheets: readonly Sheet[]): Promise<string> {
    const owner = param.value?.owner ?? ''
    // Everybody who opens the document sees the picture.
    const shown = sheets.map((sheet) => maskSheet(sheet, '', owner))
    const matrix = await responseMatrix(record.title.value, shown)
    if (!matrix) return ''
    release()
    juzhenPic1.value = URL.createObjectURL(matrix.picture)
    const answer = await answered(uploadMedia(matrix.picture))
    if (!isOk(answer)) {
      showRefusal(answer)
      return ''
    }
    const { url: video } = answer.data
    if (!(await record.saveExt(() => ({ juzhen: matrix.text }), { video }))) return ''
    if (!juzhenPic.value) void countMatrix()
    juzhenPic.value = video
    return video
  }

  /** Makes the matrix of a group; true when it is stored. */
  async function genJuzhen(sheets: readonly Sheet[]): Promise<boolean> {
    const video = await whileLoading(make(sheets), '生成中').catch((error: unknown) => {
      console.warn('no matrix', error)
      toast('图片没有生成，请重试')
      return ''
    })
    if (video) toast('矩阵已生成，点击可预览保存')
    return !!video
  }

  return { juzhenPic1, genJuzhen }
}
