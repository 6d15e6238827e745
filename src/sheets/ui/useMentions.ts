import { shallowRef, watch } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { getgroupMember, type Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { currentPath } from '@/platform/pages'
import { sendInboxMessage } from '@/records/messages'
import { nickName, store as session } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { defaultAvatar } from '@/settings/settings'
import { mentionedIn, mentionMessage } from './mentionMessage'
import type { SheetParam } from './sheetParam'
import type { OpenCell } from './useOpenCell'

export interface MentionedMember {
  uid: Id
  icon: string
  title: string
}

/** Everybody of the organisation who has a name; undefined when they can't be read. */
async function readMembers(): Promise<MentionedMember[] | undefined> {
  const { token, groupId } = session
  const answer = await answered(
    getgroupMember({ token, organizeId: groupId, page: 1, pageSize: 3000 }),
  )
  if (!isOk(answer)) return undefined
  return answer.data.result.flatMap(({ uid, userInfo }) =>
    userInfo?.nick
      ? [{ uid, icon: userInfo.avatarUrl || defaultAvatar, title: userInfo.nick }]
      : [],
  )
}

/** The caret, when it stands in a text. */
function caret() {
  const selection = getSelection()
  const node = selection?.focusNode
  if (!selection?.isCollapsed || !(node instanceof Text)) return undefined
  return { node, offset: selection.focusOffset }
}

const typedName = () => {
  const at = caret()
  return at && mentionedIn(at.node.data.slice(0, at.offset))
}

/**
 * An "@" in an open cell offers the members of the organisation, if they may read the document; who is chosen
 * gets a message that leads to the cell. `kind` tells the document's page which of its editors holds the cell.
 */
export function useMentions(cell: OpenCell, kind: 'ls' | 'fc', param: () => SheetParam) {
  const members = shallowRef<readonly MentionedMember[]>([])
  /** Where the name is being typed, on the screen. */
  const place = shallowRef({ left: 0, top: 0, bottom: 0 })
  let all: Promise<MentionedMember[] | undefined> | undefined

  let isInserting = false

  function isRead() {
    const { isDraft = true, organizeId } = param().host ?? {}
    return !isDraft && (!organizeId || organizeId === Number(session.groupId))
  }

  const close = () => (members.value = [])
  watch(cell.key, close)

  /** Call it for each text typed. */
  async function look() {
    if (!globalData.configData.mentionMemeber || isInserting || !isRead()) return
    if (typedName() === undefined) return close()
    const found = await (all ??= readMembers())
    if (!found) all = undefined // asked again with the next letter
    const name = typedName()
    if (name === undefined || !cell.key.value) return close()
    const range = getSelection()!.getRangeAt(0)
    place.value = range.getBoundingClientRect()
    members.value = (found ?? []).filter(({ title }) => title.includes(name))
  }

  async function choose({ uid, title }: MentionedMember) {
    const at = caret()
    const name = typedName()
    const loc = `${kind}${cell.key.value}`
    close()
    if (!at || name === undefined || !cell.editor.value) return
    // What was typed of the name gives way to all of it.
    getSelection()!.setBaseAndExtent(at.node, at.offset - name.length, at.node, at.offset)
    isInserting = true
    cell.editor.value.insertText(`${title} `)
    isInserting = false
    const content = mentionMessage({
      nick: nickName.value,
      path: currentPath(),
      income: param().income,
      loc,
    })
    const { token } = session
    if (!(await sendInboxMessage({ token, uid, content }))) toast(`没有通知到${title}`)
  }

  return { members, place, look, choose, close }
}
