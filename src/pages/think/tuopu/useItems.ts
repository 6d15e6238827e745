/*
 * Turns a chosen tool, a typed title or a pasted address into an item of a step, and decides what
 * a tap on an item does. Adding runs from `add` through a chooser or a question to `put`, which
 * writes the item into the tree and opens it. Others may edit the same tree during an await, so
 * writes to an existing entry carry a `where` with the value they expect to replace. In an
 * assembly line, embeddable tools and games are stored without a document; `makeMissing` creates
 * missing ones in a topology of one's own.
 */
import { hostOf } from '@/documents/openDocument'
import { findNode, type Place } from '@/documents/stepTree'
import {
  askText,
  confirmed,
  showActionSheet,
  toast,
  whileHere,
  whileLoading,
} from '@/platform/dialogs'
import { openPage, openTarget } from '@/platform/pages'
import { chooseTool, type ToolChoice } from '@/records/chooseTool'
import { createLinked, makeDocument, type MadeDocument } from '@/records/createLinked'
import { kindOf } from '@/records/documentKinds'
import { marks } from '@/records/marks'
import { getMappingModeComponent } from '@/records/modes'
import { deleteAllForever } from '@/records/recordActions'
import { GAMES_PAGE, loadTools, type Tool } from '@/records/toolCatalogue'
import { modeIds } from '@/settings/catalogue'
import { modeTenant } from '@/settings/settings'
import { globalData } from '@/settings/globalData'
import { mayEndAnswers } from '@/ai/paidAnswer'
import { uuid } from '@/text/ids'
import {
  DRAWING,
  isDrawing,
  isGameSlot,
  isLink,
  leavesApp,
  linkedItem,
  missingDocument,
} from './topology'
import type { Item, Step, TopologyDocument } from './useTopology'

/** Asks for title and address of a link; undefined when the person closes it. */
export type AskLink = (link: {
  title: string
  link: string
}) => Promise<{ title: string; url: URL } | undefined>

const ofGame = ({ subMain }: Tool) => subMain === 'game'
/** Of all routes only the free one is made inside another. */
const standsInStep = ({ type, modeId }: Tool) =>
  type !== 'tuopu' || Number(modeId) === modeIds.freeRoute

/** What is added to a topology, and what a tap on it does. */
export function useItems(topology: TopologyDocument, askLink: AskLink) {
  const { opened, tree, change, openItem, isLine } = topology

  // The mark tells a part of a topology from a diary that merely stands in it; `publishItems`
  // relies on that difference to publish parts without a question.
  const place = { descript: marks.part, categoryId: globalData.thinkCategoryId }
  const make = (tool: Pick<Tool, 'subMain' | 'modeId' | 'cateId'>, title: string, kind?: string) =>
    makeDocument(tool, title, hostOf(opened.value!), { ...place, kind })

  const documentItem = (title: string, made: MadeDocument) => ({
    title,
    id: made.id,
    moduletype: made.kind,
    modetype: String(made.modeId),
    cateId: made.parentId,
  })

  // Tries the cases in order: a library article, a bare entry in an assembly line, a document
  // shown in the page, and last a link. Gives undefined when no document could be made.
  async function itemOf(tool: Tool, title: string): Promise<Omit<Item, 'nodeKey'> | undefined> {
    const { subMain, modeId, cateId, type, key } = tool
    // `componentFlag` on the result keeps library articles out of `publishItems`.
    if (type === 'article' && Number(key))
      return {
        title,
        subMain,
        moduletype: type,
        modetype: modeId,
        cateId,
        componentFlag: true,
        id: key,
      }
    const isShownHere = subMain !== 'game' && !!kindOf(type)?.embeds
    // The id is 0 rather than left out, because `missingDocument` takes an undefined id for an
    // item that needs no document.
    if (isLine.value && isShownHere) {
      const moduletype = getMappingModeComponent(false, type)
      return { title, id: 0, moduletype, modetype: modeId, cateId }
    }
    // Only the mode is kept: "relax" becomes /pages/game/index?name=relax, and `openLink` reads
    // the name back out of that address to make the document.
    if (isLine.value && subMain === 'game')
      return { type: 'link', moduletype: 'link', title, link: `/pages/game/index?name=${modeId}` }
    if (isShownHere) {
      const made = await make(tool, title)
      return made && documentItem(title, made)
    }
    const link = await createLinked(tool, title, hostOf(opened.value!), place)
    return link ? { type: 'link', moduletype: 'link', title, link } : undefined
  }

  /** Puts an item into a step, or into the place of another one, and opens it. */
  async function put(step: Step, item: Omit<Item, 'nodeKey'>, after: Place, slot?: Item) {
    const place = slot?.nodeKey
    if (place) {
      // The nulls override the slot's old values where the new item has none. A game link brings
      // no `modetype`, so "series" would otherwise remain and the entry would still count as a
      // slot.
      const fields = { modetype: null, id: null, ...item }
      await change({ do: 'set', key: place, fields, where: { modetype: slot.modetype } })
      // The `where` may have stopped the write, so the tree is read again: only if our link stands
      // there was the slot filled by us.
      const found = tree.value && findNode(tree.value, place)?.node
      if ((found as Item | undefined)?.link === item.link)
        return open(step.nodeKey, { ...item, nodeKey: place })
      after = place // somebody else was faster: both games stand in the step
    }
    const node = { ...item, nodeKey: uuid() }
    const holder = { ...step, children: [] } // others may have deleted it meanwhile
    // The step comes before the item, which needs it as its place.
    const saving = change(
      { do: 'keep', node: holder, into: 'steps' },
      { do: 'add', node, into: { of: step.nodeKey }, after },
    )
    // Opened while the save is still running, so the person needn't wait for it; the await below
    // only holds back the caller.
    open(step.nodeKey, node)
    await saving
  }

  async function makeAndPut(step: Step, tool: Tool, title: string, after: Place, slot?: Item) {
    const item = await whileLoading(itemOf(tool, title), '加载中')
    if (!item) return false
    void put(step, item, after, slot)
    // A step without a name is called what it was first filled with.
    const fields = { title: tool.title }
    // The `where` keeps a name that somebody else gave the step in the meantime.
    if (!step.title) void change({ do: 'set', key: step.nodeKey, fields, where: { title: '' } })
    return true
  }

  async function addLink(step: Step, given = { title: '', link: '' }) {
    const typed = await askLink(given)
    if (typed) await put(step, linkedItem(typed.title, typed.url), null)
  }

  async function addChosen(step: Step, after: Place, slot?: Item) {
    const isGame = !!slot || step.moduletype === 'game'
    // An address needs no document, so it is accepted at once and handled after the chooser has
    // closed. For a tool, a typed topic goes before the tool's own title.
    const save = async (choice: ToolChoice) =>
      'address' in choice || makeAndPut(step, choice, choice.topic || choice.title, after, slot)
    const choice = await chooseTool({
      title: isGame ? '新建游戏' : '新建 / 关联',
      placeholder: '搜索模型',
      recent: isGame ? 0 : 5,
      ...(isGame && { pageKey: GAMES_PAGE, drawing: '随机游戏' }),
      fits: isGame ? ofGame : standsInStep,
      takesAddress: !isGame,
      takesTopic: true,
      hasGames: !isGame,
      kinds: ['article'],
      save,
    })
    if (choice && 'address' in choice)
      await addLink(step, { title: choice.topic ?? '', link: choice.address })
  }

  /** A step of one way of thinking only asks for a title. */
  async function addOfMode(step: Step, after: Place) {
    // Numbers the suggested title: a step "A" with two items offers "A3".
    const count = (step.children?.length ?? 0) + 1
    // Set by `save` while the question is open, and still undefined afterwards if no document was
    // made.
    let item: ReturnType<typeof documentItem> | undefined
    async function save(typed: string) {
      const title = typed.trim()
      const tool = await toolOf(String(step.modetype))
      const made = await whileLoading(make(tool, title), '加载中')
      item = made && documentItem(title, made)
      return !!item
    }
    const value = `${step.title}${count}`
    await askText({ title: '新建', placeholder: '输入主题', ifEmpty: '主题为空', value, save })
    if (item) await put(step, item, after)
  }

  /** The catalogue knows whose a mode is. */
  async function toolOf(modeId: string, cateId = String(globalData.thinkCateId_tamrix)) {
    // A catalogue that fails to load counts as empty, so the tenant and category fall back to the
    // defaults below.
    const line = (await loadTools().catch(() => [])).find((tool) => tool.modeId === modeId)
    return { subMain: line?.subMain ?? modeTenant, modeId, cateId: line?.cateId ?? cateId }
  }

  /** Adds what the person chooses; at the top of the step unless `after` names another place. */
  async function add(step: Step, after: Place = null) {
    if (!(await mayEndAnswers())) return // what is added takes the place of what shows
    if (after === null) topology.select(step.nodeKey)
    // A missing `modetype` becomes NaN and is treated like 0: the person chooses freely.
    if (!Number(step.modetype))
      return step.moduletype === 'link' ? addLink(step) : addChosen(step, after)
    // Closing the sheet gives undefined, which matches neither choice, so nothing is added.
    const way = await showActionSheet(['新建', '关联'], step.title).catch(() => undefined)
    if (way === 0) await addOfMode(step, after)
    if (way === 1) await addLink(step)
  }

  /** Leaves the page only where the person knows about it. */
  async function follow(link: string) {
    const content = `离开${globalData.softwareName}，去往：${link}。`
    // Links within the app, and texts that are no web address, raise no question here.
    const stays =
      leavesApp(link) && !(await confirmed({ title: '安全提示', content, confirmText: '确认' }))
    if (!stays && !openTarget(link)) toast('链接无效')
  }

  /** What a tap on an item does. True when its document shows in the page. */
  function open(stepKey: string, item: Item): boolean {
    // Comes before `openItem`, so a drawing leaves the selection as it was.
    if (isDrawing(item)) {
      openPage(DRAWING)
      return false
    }
    openItem(stepKey, item.nodeKey)
    // In an assembly line a tap only selects.
    if (isLine.value) return false
    const step = tree.value?.steps.find(({ nodeKey }) => nodeKey === stepKey)
    if (step && isGameSlot(item)) void addChosen(step, null, item)
    else if (isLink(item)) void openLink(item)
    else return !!Number(item.id)
    return false
  }

  async function openLink(item: Item) {
    const { link = '', title } = item
    // Matches only when the name ends the address: ?name=relax gives "relax", while
    // ?name=relax&id=5 goes to `follow` unchanged.
    const [, code] = /pages\/game\/index\?name=([^&]+)$/.exec(link) ?? []
    if (!code) return follow(link)
    const tool = { title, subMain: 'game', modeId: code, cateId: '0' }
    const played = await whileHere(async () => {
      const made = await createLinked(tool, title, hostOf(opened.value!))
      const fields = { link: made }
      // Stores the made link in place of the bare address, unless the item's link has changed
      // since the tap.
      if (made) await change({ do: 'set', key: item.nodeKey, fields, where: { link } })
      return made
    }, '加载中')
    if (played) openTarget(played)
  }

  /** Makes the documents that items of the template name and nobody has made yet. */
  async function makeMissing() {
    if (!opened.value?.isMine || isLine.value) return
    // Remembered because the person may open another topology while a document is being made; the
    // loop then stops before writing into the wrong tree.
    const host = opened.value.article.id
    for (const step of tree.value?.steps ?? []) {
      for (const item of step.children ?? []) {
        const missing = missingDocument(step, item)
        if (!missing) continue
        const tool = await toolOf(missing.modeId, String(item.cateId ?? ''))
        const made = await make(tool, item.title, item.moduletype)
        if (!made || opened.value?.article.id !== host) return
        const { id, moduletype } = documentItem(item.title, made)
        const fields = { id, moduletype }
        // Writes only while the item still has its old empty id.
        await change({ do: 'set', key: item.nodeKey, fields, where: { id: item.id } })
        const kept = tree.value?.steps
          .flatMap(({ children = [] }) => children)
          .find(({ nodeKey }) => nodeKey === item.nodeKey)
        // Another phone was faster: its document stays.
        if (kept?.id !== id) await deleteAllForever([id])
        // The selected item had nothing to show until now, so `show` has to run again.
        if (item.nodeKey === topology.itemKey.value) topology.show()
      }
    }
  }

  return { add, open, makeMissing }
}
