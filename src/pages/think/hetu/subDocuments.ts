import { openOwn } from '@/documents/openOwn'
import { whileLoading } from '@/platform/dialogs'
import { makeDocument } from '@/records/createLinked'
import { marks } from '@/records/marks'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { modeTenant } from '@/settings/settings'
import { spaces, type SubDocument } from '@/documents/hetuContent'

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
  const { title = '', modeId = 0, cateId = 0, subMain = modeTenant } = entry
  const place = { descript: marks.part, categoryId: globalData.thinkCategoryId }
  const made = await whileLoading(makeDocument({ subMain, modeId, cateId }, title, 'author', place))
  return made && { ...entry, id: made.id }
}

export const openSub = ({ id, type = '', modeId = 0, cateId = 0 }: SubDocument) =>
  openOwn({ id, kind: type, modeId, parentId: cateId })
