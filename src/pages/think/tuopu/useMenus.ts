/*
 * Builds the menus for a long press on a step or an item, and carries out what is chosen there.
 * The actions read the tree, write through `change` and move the selection, while adding an item
 * is left to `useItems`. Questions stay open for a while, during which others may alter the tree;
 * what an action needs from it is therefore taken before asking.
 */
import type { Id } from '@/backend/operations'
import { documentLink } from '@/documents/sharePage'
import { keeping, stepBy, type StepEdit } from '@/documents/stepTree'
import { copyText } from '@/platform/clipboard'
import {
  askText,
  chooseAction,
  confirmedLoss,
  showActionSheet,
  toast,
  whileHere,
} from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { uuid } from '@/text/ids'
import type { PressPoint } from '@/ui/longPress'
import { addressOf, isLink, opensElsewhere, STEP_COLOUR, STEP_LIMIT } from './topology'
import type { AskLink, useItems } from './useItems'
import type { Item, Step, TopologyDocument } from './useTopology'

/** Asks for a title, which stays in the question until it is stored. */
const askTitle = (store: (title: string) => Promise<boolean>, question = {}) =>
  askText({
    title: '主题',
    placeholder: '请输入主题',
    ifEmpty: '主题为空',
    save: (typed) => store(typed.trim()),
    ...question,
  }).catch(() => undefined)

/** What a long press on a step or an item offers. */
export function useMenus(
  topology: TopologyDocument,
  {
    items,
    askLink,
    mayDelete,
    mayCopy,
  }: {
    items: ReturnType<typeof useItems>
    askLink: AskLink
    mayDelete: () => boolean
    mayCopy: () => boolean
  },
) {
  const { tree, steps, change, remove, select, settle } = topology

  // An empty `moduletype`, as `addStep` passes, makes `kindIn` fall back to "project".
  const newStep = (title: string, moduletype: string): Step => ({
    nodeKey: uuid(),
    title,
    moduletype,
    modetype: 0,
    children: [],
    ...(steps.value.length < STEP_LIMIT && { color: STEP_COLOUR }),
  })

  // Selects the step without waiting for the save, but returns the save so that the question can
  // wait for it.
  function put(node: Step, after?: string) {
    const saving = change({ do: 'add', node, into: 'steps', after })
    select(node.nodeKey)
    return saving
  }

  async function insertStep(after: Step) {
    if (steps.value.length > STEP_LIMIT) return toast(`不能超过${steps.value.length}个`)
    await askTitle((title) => put(newStep(title, 'project'), after.nodeKey))
  }

  const addStep = () =>
    askTitle((title) => put(newStep(title, '')), {
      title: '新建模块',
      placeholder: '输入主题',
      value: '新的模块',
    })

  const retitle = (
    { nodeKey: key }: Step | Item,
    title: string,
    around = keeping(tree.value, key),
  ) => change(...around, { do: 'set', key, fields: { title } })

  async function rename(node: Step | Item) {
    // Taken before the question opens, since somebody else may delete the entry while the person
    // is typing.
    const around = keeping(tree.value, node.nodeKey)
    const { title: value } = node
    // An unchanged title counts as stored, without a write.
    await askTitle(async (typed) => typed === value || retitle(node, typed, around), { value })
  }

  async function editItem(item: Item) {
    // A game's address is the app's own: only its title is for people.
    if (!isLink(item) || item.link?.startsWith('/')) return rename(item)
    const around = keeping(tree.value, item.nodeKey)
    const typed = await askLink({ title: item.title, link: item.link ?? '' })
    const fields = typed && { title: typed.title, link: typed.url.href }
    if (fields) await change(...around, { do: 'set', key: item.nodeKey, fields })
  }

  async function deleteNode({ nodeKey }: Step | Item) {
    if (!(await confirmedLoss()) || !(await remove(nodeKey))) return
    // Has to follow the removal: `settle` looks in the tree for whether the selected item is still
    // there.
    settle()
    toast('已删除', { duration: 2000 })
  }

  // The edit is worked out when the menu is built; undefined in place of an action means there is
  // no such move.
  const moving = (key: string, way: -1 | 1): (() => unknown) | undefined => {
    const edit: StepEdit | undefined = tree.value && stepBy(tree.value, key, way)
    return edit && (() => change(edit))
  }

  async function moveTo(item: Item) {
    // Held in a constant so that the chosen index still fits the names if the steps change while
    // the sheet is open.
    const targets = steps.value
    const names = targets.map(({ title }, at) => `${at + 1}. ${title}`)
    const chosen = await showActionSheet(names, '移至').catch(() => undefined)
    const step = chosen === undefined ? undefined : targets[chosen]
    if (!step) return
    const moved = change({ do: 'move', key: item.nodeKey, into: { of: step.nodeKey } })
    select(step.nodeKey, item.nodeKey) // it stays the selected one where it went
    await moved
  }

  // Gives no action for an item without an address, such as one whose id is still 0.
  function copying(step: Step, item: Item): (() => unknown) | undefined {
    const address = addressOf(step, item)
    const { organizeId = 0 } = topology.opened.value?.article ?? {}
    /** A document of ours opens to others by the key in its link. */
    const keyed = (id: Id) =>
      documentLink(address.replace(globalData.h5Domain, ''), { id, organizeId })
    async function copy() {
      // Links, game slots and drawings have no document to open by key, so their plain address is
      // copied.
      const link =
        item.id && !opensElsewhere(item) ? await whileHere(() => keyed(item.id!)) : address
      if (link && (await copyText(link))) toast('链接已复制')
    }
    return address ? copy : undefined
  }

  function stepMenu(step: Step, point: PressPoint) {
    const key = step.nodeKey
    // `select` without an item clears the selected one, so a press on the step that is already
    // selected must not call it.
    if (key !== topology.stepKey.value) select(key)
    return chooseAction(point, {
      插入: () => insertStep(step),
      前移: moving(key, -1),
      后移: moving(key, 1),
      编辑: () => rename(step),
      删除: mayDelete() && (() => deleteNode(step)),
    })
  }

  function itemMenu(step: Step, item: Item, point: PressPoint) {
    const key = item.nodeKey
    // Only moves the selection; the document on display stays, as `show` isn't called.
    select(step.nodeKey, key)
    // Inserting passes the pressed item's key, so the new one goes behind it rather than to the
    // top of the step.
    return chooseAction(point, {
      插入: () => items.add(step, key),
      上移: moving(key, -1),
      下移: moving(key, 1),
      移至: () => moveTo(item),
      编辑: () => editItem(item),
      删除: mayDelete() && (() => deleteNode(item)),
      复制链接: mayCopy() && copying(step, item),
    })
  }

  return { stepMenu, itemMenu, addStep, retitle }
}
