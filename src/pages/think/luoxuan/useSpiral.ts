/*
 * Gives the owner of a spiral the actions to weave and run it, on top of the step document from
 * `useSteps`. Rings and flags are computed from the tree, so they follow an edit without being set
 * here. An action asks first where something could be lost, builds step edits and sends them
 * through `change`; deleting a ring goes through the document's `remove` instead.
 */
import { computed } from 'vue'
import { keeping, removal, stepBy, type StepEdit } from '@/documents/stepTree'
import { useSteps } from '@/documents/useSteps'
import { askText, chooseAction, confirmed, confirmedLoss, toast } from '@/platform/dialogs'
import { setStorage } from '@/platform/storage'
import { readPageText } from '@/backend/pageText'
import { parseTools } from '@/records/toolCatalogue'
import { tenantWithoutPetals } from '@/settings/settings'
import { startOf } from '@/text/startOf'
import type { PressPoint } from '@/ui/longPress'
import {
  DAY_LIFE,
  drawTools,
  gridRings,
  isWoven,
  namesToGo,
  newRing,
  ringsUpTo,
  startEdits,
  UNNAMED,
  type Ring,
  type Spiral,
} from './spiral'

/** The tools that are drawn at random. */
const RANDOM_TOOLS = 61

/** One spiral, and how its owner weaves it. */
export function useSpiral(begun: () => unknown) {
  const document = useSteps<Spiral>({ isEmbedded: false }, begun)
  const { opened, tree, remove } = document
  const rings = computed(() => tree.value?.steps ?? [])
  const isMine = computed(() => !!opened.value?.isMine)
  const isRunning = computed(() => tree.value?.state === 'run')
  const isPrivate = computed(() => tree.value?.collabtype === 'private')
  const isDayLife = computed(() => tree.value?.type === DAY_LIFE)

  /** Game pages that show the spiral read it again when they see the mark. */
  function change(...edits: StepEdit[]) {
    // Set before the edits are sent, so the mark stands even if they fail.
    setStorage('updateLuoxuan', 'abc')
    return document.change(...edits)
  }

  async function start() {
    if (!rings.value.some(({ children }) => children?.length)) return toast('请先配置好螺旋!')
    // Without names to go, `gone` is empty and the question carries no warning.
    const gone = namesToGo(rings.value, isDayLife.value).join('、')
    const loss = gone && `“${startOf(gone, 40)}”还没有旋瓣，会被删掉。`
    const content = `螺旋配置完成，${loss}是否开始运行螺旋？`
    // `startEdits` gets the tree as it is after the answer, not as it was when the question was
    // put.
    if (tree.value && (await confirmed({ title: '提示', content })))
      await change(...startEdits(tree.value, isDayLife.value))
  }

  async function weaveOn() {
    if (await confirmed({ title: '提示', content: '是否继续编织螺旋？' }))
      await change({ do: 'set', fields: { state: 'edit' } })
  }

  async function unlock({ nodeKey: key }: Ring) {
    const content = '上一螺旋未完成，是否开启新螺旋？'
    if (await confirmed({ title: '提示', content, confirmText: '确认' }))
      await change({ do: 'set', key, fields: { lock: false } })
  }

  async function rename({ nodeKey: key, title }: Ring) {
    const around = keeping(tree.value, key)
    // An unchanged title counts as saved, and no edit is sent.
    const save = async (typed: string) =>
      typed === title || change(...around, { do: 'set', key, fields: { title: typed } })
    await askText({ title: '主题', value: title, save }).catch(() => undefined)
  }

  async function addRing() {
    if (await confirmed({ title: '提示', content: '确定新建螺旋？' }))
      await change({ do: 'add', node: newRing(UNNAMED), into: 'steps' })
  }

  async function deleteRing({ nodeKey }: Ring) {
    // The last ring stays: with one left, the length 1 is below 2.
    if (rings.value.length < 2) return toast('不全部删除')
    if (!(await confirmedLoss()) || !(await remove(nodeKey))) return
    // `remove` doesn't pass through the `change` above, so the mark has to be set here as well.
    setStorage('updateLuoxuan', 'abc')
    toast('已删除', { duration: 2000 })
  }

  async function weaveAtRandom({ nodeKey, children = [] }: Ring) {
    const hasRecords = children.some((petal) => petal.children?.length)
    // Records under a petal bring the graver warning, woven petals without records the lighter
    // one. If there are neither, `loss` is false and nothing is asked.
    const loss = hasRecords
      ? '随机生成会删除之前的记录，您确定要执行？'
      : children.some(isWoven) && '旋瓣删除后不可恢复，您确定要执行？'
    if (loss && !(await confirmedLoss(loss))) return
    // A failed read becomes an empty list instead of an error. Nothing is removed until petals
    // have been drawn, so the old ones stay if there are none.
    const tools = await readPageText(RANDOM_TOOLS).then(parseTools, () => [])
    const offered = tools.filter(({ subMain }) => subMain !== tenantWithoutPetals)
    const petals = drawTools(offered, 3)
    if (!petals.length) return toast('暂时没有可抽的工具')
    // Removals and additions go out in one change, so the ring isn't sent empty in between.
    await change(
      ...children.map(removal),
      ...petals.map((node): StepEdit => ({ do: 'add', node, into: { of: nodeKey } })),
    )
  }

  // Gives false instead of an action when `stepBy` finds no edit or there is no tree. The edit is
  // worked out when the menu opens, and sent when it is chosen.
  const moving = (key: string, way: -1 | 1) => {
    const edit = tree.value && stepBy(tree.value, key, way)
    return !!edit && (() => change(edit))
  }

  async function ringMenu(
    ring: Ring,
    point: PressPoint,
    weave: (ring: Ring) => void,
    isShort = false,
  ) {
    const { nodeKey: key } = ring
    const node = newRing(UNNAMED)
    const insert: StepEdit = { do: 'add', node, into: 'steps', after: key }
    // With `isShort` the spread is of `false`, which adds no entries, so only the two ways of
    // weaving remain.
    await chooseAction(point, {
      编织螺旋: () => weave(ring),
      随机螺旋: () => weaveAtRandom(ring),
      ...(!isShort && {
        插入: () => change(insert),
        删除: () => deleteRing(ring),
        前移: moving(key, -1),
        后移: moving(key, 1),
      }),
    })
  }

  /** Weaving from a cell of the grid makes the rings up to that one. */
  async function cellMenu(cell: number, point: PressPoint, weave: (ring: Ring) => void) {
    const content = '螺旋已经开始，确认要重新编织螺旋!'
    if (isRunning.value && !(await confirmed({ title: '提示', content, confirmText: '确认' })))
      return
    const at = gridRings[cell]!
    // Not awaited, and the ring is read right after it: the menu opens only if `change` has put
    // the new rings into the tree before its first wait.
    if (tree.value) void change(...ringsUpTo(tree.value, at))
    const ring = rings.value[at]
    if (ring) await ringMenu(ring, point, weave, true)
  }

  // `change` stands after the spread and so replaces the document's own; petals that use the
  // spiral set the mark too.
  return {
    ...document,
    rings,
    isMine,
    isPrivate,
    isRunning,
    isDayLife,
    change,
    start,
    weaveOn,
    unlock,
    rename,
    addRing,
    ringMenu,
    cellMenu,
  }
}

export type SpiralDocument = ReturnType<typeof useSpiral>
