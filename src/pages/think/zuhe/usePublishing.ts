import { computed, ref, watch } from 'vue'
import {
  answered,
  asAnswer,
  dataOf,
  isOk,
  isUndecided,
  rowsOf,
  showRefusal,
} from '@/backend/answers'
import { cmsArticleDetail, cmsArticlesV3, galleryPictures, userDetail } from '@/backend/operations'
import { readPageText } from '@/backend/pageText'
import { updateUserExt } from '@/backend/userData'
import { writeParts } from '@/documents/parts'
import { UNTITLED } from '@/documents/writing'
import { hideLoading, showLoading, toast, whileLoading } from '@/platform/dialogs'
import { onPageReturn } from '@/platform/pages'
import { newRecord, signature } from '@/records/newRecord'
import { rewrite } from '@/records/rewrite'
import { store as session } from '@/session/store'
import { textCell } from '@/sheets/core/cellHtml'
import { mapCells } from '@/sheets/core/cells'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import type { Sheet } from '@/sheets/core/model'
import { categoryIds } from '@/settings/catalogue'
import { readWordLists, wordsIn } from '@/social/wordLists'
import { coverOf, summaryOf, wordsOf, workKeywords, writingOf } from '@/social/work'
import { writingBlocks } from '@/social/writingBody'
import { draw } from '@/text/draw'
import { withoutPrivate } from '@/text/privateText'
import type { Combination } from '@/documents/useCombination'

/** What authors say of themselves, once, before their first work. */
interface Profile {
  age: string
  duty: string
  /** They agreed to the terms. */
  tongyi?: boolean
}

const CATEGORIES = 16
const GALLERY = 3797

/** A picture of the house for a work without one, the one it has already if it can be; "" when there is none. */
async function anyCover(known: string): Promise<string> {
  const { token } = session
  const form = { categoryId: GALLERY, page: 1, pageSize: 1000, token }
  const answer = await answered(galleryPictures(form))
  const pictures = isOk(answer) ? answer.data.result.map(({ urlFull }) => urlFull) : []
  return pictures.includes(known) ? known : (draw(pictures, 1)[0] ?? '')
}

/** A writing as a work on the square: the first time its author is asked a few things, then it follows. */
export function usePublishing({ opened, record, cells, whole }: Combination) {
  /** The work made from this writing; 0 before there is one. */
  const wenid = ref(0)
  /** Its readers know it by that. */
  let cover = ''
  const showUserinfo = ref(false)
  const selectTag = ref(false)
  const profile = ref<Profile>({ age: '', duty: '' })
  const title = ref('')
  let offered = ''
  const tag = ref('')
  const categories = ref<string[]>([])

  /** A sheet as everybody may read it: the work's title stands above it already. */
  function readable(sheet: Sheet) {
    const known = textCell(record.title.value)
    return mapCells(sheet, (cell) => ({
      ...cell,
      html: cell === sheet.title && cell.html === known ? '' : withoutPrivate(cell.html),
    }))
  }
  const sections = computed(() =>
    cells.groups.value
      .slice(0, 2)
      .map((sheets) => sheets.map((sheet) => writeContentSheet(readable(sheet)))),
  )
  const written = () => sections.value[0] ?? []

  async function look(work: number) {
    const article = opened.value
    const answer = work ? await answered(cmsArticleDetail(work, session.token)) : undefined
    if (opened.value?.article.id !== article?.article.id) return
    // A line that is down doesn't take the work off the square.
    wenid.value = answer && (isOk(answer) || isUndecided(answer)) ? work : 0
    if (isOk(answer)) cover = answer.data.info.video
  }
  watch(
    () => opened.value?.article.id,
    () => {
      wenid.value = 0
      void look(Number(opened.value?.article.income))
    },
    { immediate: true },
  )
  // Its author may have taken it off the square meanwhile.
  onPageReturn(() => wenid.value && look(wenid.value))

  /** A work whose number never reached the writing, because the line broke in between; 0 when there is none. */
  async function findWork(): Promise<number> {
    const { token, uid } = session
    const id = String(opened.value!.article.id)
    const query = { token, uid, categoryId: categoryIds.works, keywordsLike: `,${id}` }
    const works = await rowsOf(cmsArticlesV3({ ...query, page: 1, pageSize: 10 }))
    return works.find(({ keywords }) => writingOf(keywords) === id)?.id ?? 0
  }

  async function write(): Promise<boolean> {
    const sheets = written()
    const { texts } = await readWordLists()
    const found = wordsIn(wordsOf(sheets), texts)
    if (found.length) {
      toast(`含有宗教词汇：${found.join('，')}`, { duration: 3000 })
      return false
    }
    const summary = summaryOf(sheets)
    const work = {
      categoryId: categoryIds.works,
      title: record.title.value,
      content: writeParts(sections.value.map((value) => ({ value }))),
      descript: summary,
      income: summary,
      video: coverOf(sheets) || (await anyCover(cover)),
    }
    cover = work.video
    const earlier = wenid.value ? undefined : await asAnswer(findWork())
    if (earlier && !isOk(earlier)) return showRefusal(earlier) // another one would stand there twice
    const known = wenid.value || earlier?.data
    if (known) {
      const answer = await rewrite(known, { ...work, isDraft: false })
      if (isOk(answer)) toast('已更新')
      else showRefusal(answer)
      return isOk(answer) && link(known)
    }
    const { isSeller, grade } = session.user.username.base
    const { age, duty } = profile.value
    const answer = await newRecord('everybody', {
      ...work,
      ...signature(),
      keywords: workKeywords(age, duty, opened.value!.article.id),
      tags: tag.value,
      audio: String(!!isSeller),
      status2: grade || 1,
    })
    if (!isOk(answer)) return showRefusal(answer)
    toast('已发布')
    return link(answer.data.id)
  }

  async function link(id: number): Promise<boolean> {
    const isKnown = wenid.value === id
    wenid.value = id
    return isKnown || record.save({ income: String(id) })
  }

  async function fabuWen(): Promise<boolean> {
    if (!wenid.value) {
      if (!title.value.trim()) {
        toast('请输入标题')
        return false
      }
      if (!tag.value) {
        toast('请选择分类')
        return false
      }
      record.rename(title.value.trim())
      record.endRename()
    }
    showLoading('正在提交...')
    try {
      await whole.whole.value?.save()
      return await write()
    } finally {
      hideLoading()
    }
  }

  async function fabu() {
    if (!writingBlocks(written()).length) return toast('还没有内容，先写几句')
    if (wenid.value) return fabuWen()
    const { mode } = opened.value!
    const isUntitled = [UNTITLED, `新的${mode.info.name}`].includes(record.title.value)
    const name = isUntitled ? '' : record.title.value
    // Another title that was typed in the question stays when a finger has closed it.
    if (title.value === offered) title.value = name
    offered = name
    const reading = Promise.all([dataOf(userDetail(session.token)), readPageText(CATEGORIES)])
    const read = await whileLoading(asAnswer(reading))
    if (!isOk(read)) return showRefusal(read)
    const [user, names] = read.data
    categories.value = names.split(/\r?\n/).filter((name) => name.trim())
    const stored = user.ext?.individual1 as Profile | undefined
    profile.value = { age: '', duty: '', ...stored }
    if (profile.value.duty && profile.value.tongyi) selectTag.value = true
    else showUserinfo.value = true
  }

  /** Keeps what authors say of themselves; true closes the question. */
  async function modalConfirm(isTongyi: boolean): Promise<boolean> {
    const { age, duty } = profile.value
    const missing = !String(age).trim()
      ? '请填写年龄'
      : !duty.trim()
        ? '请填写职业'
        : isTongyi
          ? ''
          : '请勾选同意协议'
    if (missing) {
      toast(missing)
      return false
    }
    const answer = await updateUserExt((ext) => {
      ext.individual1 = { ...(ext.individual1 as object), age, duty, tongyi: true }
    })
    if (!isOk(answer)) showRefusal(answer)
    else selectTag.value = true
    return isOk(answer)
  }

  return {
    wenid,
    blocks: computed(() => writingBlocks(written())),
    showUserinfo,
    selectTag,
    profile,
    title,
    tag,
    categories,
    fabu,
    fabuWen,
    modalConfirm,
  }
}

export type Publishing = ReturnType<typeof usePublishing>
