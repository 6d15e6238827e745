import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { addNewFlow } from '@/records/addNewFlow'
import { emptyAddress } from '@/records/createDocument'
import { documentRoute } from '@/records/documentKinds'
import { getModeInfo } from '@/records/modes'
import { signature } from '@/records/newRecord'
import { openRoute } from '@/records/openRecord'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { modeTenant } from '@/settings/settings'
import { store } from '@/session/store'
import { spaces, type SubDocument } from './hetuContent'

const sub = (title: string, modeId: number, type: string): SubDocument => ({
  id: 0,
  title: `过日子-${title}`,
  subMain: modeTenant,
  modeId,
  cateId: categoryIds.thinking,
  type,
})

/** What a part of daily life leads to before somebody has opened it. */
export const dayFlow = () => sub('流水说', modeIds.spiralTalk, 'project')
export const daySpiral = (cell: number) =>
  sub(`空间${spaces[cell]}-deruz`, modeIds.growthSpiral, 'luoxuan')

/** Makes it, for its author alone. Undefined when it wasn't made; the person knows why. */
export async function makeSub(entry: SubDocument): Promise<SubDocument | undefined> {
  const { title = '', modeId = 0, subMain = modeTenant } = entry
  showLoading('')
  const mode = await getModeInfo({ modeId, subMain })
  const id =
    mode &&
    (await addNewFlow({
      ...signature(),
      token: store.token,
      readers: 'author',
      type: mode.modeInfo.type,
      modeId,
      name: mode.modeInfo.name,
      thinkTitle: title,
      categoryId: globalData.thinkCategoryId,
      modeCateId: entry.cateId,
      modeKeywords: mode.modeKeywords,
      modeData: mode.modeData,
      address: emptyAddress(),
      descript: '二级',
      openPageFlag: false,
    }))
  hideLoading()
  if (id) return { ...entry, id }
  if (!mode) toast('这里暂时打不开，请稍后再试')
  return undefined
}

export const openSub = ({ id, type = '', modeId = 0, cateId = 0 }: SubDocument) =>
  openRoute(documentRoute({ id, kind: type, modeId, parentId: cateId }))
