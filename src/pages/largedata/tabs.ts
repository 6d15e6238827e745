import type { ListSettings } from '@/components/record-list/listSettings'
import { writeAudio } from '@/records/audioLink'
import { newRecord, signature } from '@/records/newRecord'
import { openRecord } from '@/records/openRecord'
import { pinByMarker } from '@/records/recordActions'
import type { StartingPoint } from '@/records/startingPoint'
import type { RecordRow } from '@/records/useRecordList'
import { categoryIds, modeIds } from '@/settings/catalogue'
import type { IconName } from '@/ui/icons'

export interface CrowdTab {
  name: string
  modeId: number
  icon: IconName
  button: string
  /** What a new record is called; without a name it is made in a form. */
  made?: string
  /** Said while there is none. */
  invitation: string
}

/** People, searches over their days, and the ways that a group of them goes. */
export const tabs: CrowdTab[] = [
  {
    name: '人群数据',
    modeId: modeIds.people.person,
    icon: 'user',
    button: '创建人群数据',
    invitation:
      '给每个想看懂的人建一页：孩子、父母、自己，或你带的团队。一天记几句，日子久了就看得见。',
  },
  {
    name: '人群大数据分析',
    modeId: modeIds.people.analysis,
    icon: 'chart',
    button: '人群大数据分析',
    made: '新的人群大数据分析',
    invitation: '把许多人的许多天放在一起看：按年龄、性别或标签，找出他们共同的地方。',
  },
  {
    name: '人群流量轴',
    modeId: modeIds.people.axis,
    icon: 'tree',
    button: '创建人群流量轴',
    made: '新的人群流量轴',
    invitation: '一个人，或一群人，从这里走到那里要经过哪些步骤？排成一条线。',
  },
]

const marks = { pinned: '大数据置', normal: '一级' }

/** The list under a tab; `edit` opens the form of those that are made in one. */
export function listOf(
  { modeId, icon, made }: CrowdTab,
  { keywords }: StartingPoint,
  edit: (row: RecordRow) => void,
): ListSettings {
  return {
    pinned: { descript: marks.pinned, keywordsLike: keywords },
    normal: { descript: marks.normal, orderBy: 'newer', keywordsLike: keywords },
    labels: {
      key: `my${modeId}`,
      filter: (video) => ({ video }),
      of: ({ video }) => video,
      set: (video) => ({ video }),
    },
    pinning: pinByMarker(marks),
    menu: [made ? 'edit' : { text: '编辑', run: edit }, 'pin', 'delete'],
    icon,
    untitled: '',
    open: (row) => openRecord(row),
  }
}

export function createRecord({ modeId, made }: CrowdTab, { mode, keywords }: StartingPoint) {
  const { type: kind } = mode.info
  return newRecord('organisation', {
    ...signature(),
    categoryId: modeId,
    title: made,
    keywords,
    descript: marks.normal,
    audio: writeAudio({ kind, modeId, parentId: categoryIds.thinking }),
    ...(kind === 'tuopu' && {
      postJsonString: JSON.stringify({ modeData: JSON.stringify(mode) }),
    }),
  })
}
