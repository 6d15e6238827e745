/*
 * Starting a petal and opening its records both run through here. `start` confirms or asks for a
 * name, makes what the petal's tool needs, adds a record under the petal with the spiral's
 * `change`, and passes it to `show`, which gives it back for display inside the spiral or opens a
 * page. The documents of the whole spiral are looked up in the tree first, made when absent,
 * stored, and then compared with what the tree holds. No state is kept here: the spiral's tree is
 * read at each call, and its document must be open before anything is made.
 */
import { kindMadeAs } from '@/documents/phoneCopy'
import { keeping } from '@/documents/stepTree'
import { hostOf } from '@/documents/openDocument'
import { askText, confirmed, toast, whileLoading } from '@/platform/dialogs'
import { openTarget, rememberPlace, type QueryInput } from '@/platform/pages'
import { today } from '@/platform/today'
import { createLinked, makeDocument, type MadeDocument } from '@/records/createLinked'
import { documentRoute, kindOf } from '@/records/documentKinds'
import { marks } from '@/records/marks'
import { getMappingModeComponent } from '@/records/modes'
import { openRoute } from '@/records/openRecord'
import { deleteAllForever } from '@/records/recordActions'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { modeTenant } from '@/settings/settings'
import { uuid } from '@/text/ids'
import { stamp, type FunctionDocument, type Petal, type PetalRecord } from './spiral'
import type { SpiralDocument } from './useSpiral'

/** Its tools begin without asking for a name. */
const HEALTH = 'health'

/** A document shown inside the spiral. */
export interface ShownRecord {
  readonly key: string
  readonly kind: string
  readonly params: QueryInput
}

/**
 * Read when a node is made, so the node carries the nick and picture the store holds at that
 * moment.
 */
const author = () => {
  const { nick: name, avatarUrl } = store.user.username.base
  return { uid: store.uid, name, avatarUrl }
}

/** What people do in a running spiral: records of its petals, and the documents of the whole. */
export function usePetals(spiral: SpiralDocument) {
  const { opened, tree, record, isPrivate, change } = spiral

  // A private spiral makes drafts even where its own document isn't one. `opened` must be set by
  // now, as the `!` only quiets the type check.
  function host() {
    const { isDraft, organizeId } = hostOf(opened.value!)
    return { isDraft: isDraft || isPrivate.value, organizeId }
  }
  const make = (tool: { subMain: string; modeId: string; cateId: string }, title: string) =>
    makeDocument(tool, title, host(), {
      descript: marks.part,
      categoryId: globalData.thinkCategoryId,
    })

  /** Opens a record: in the spiral where that is possible, then it is given back, else as a page. */
  async function show(entry: PetalRecord | FunctionDocument): Promise<ShownRecord | undefined> {
    const { id, modeId, cateId, subMain, title, type } = entry
    const link = 'link' in entry ? entry.link : undefined
    // A link goes before an id, since a game's record has id 0 and only its address. Either way
    // the caller gets undefined: nothing is to be shown inside.
    if (link) return void (openTarget(link) || toast('链接无效'))
    // `Number(id)` is NaN for undefined and 0 for 0, so a record that was only ticked off, without
    // a document, ends here.
    if (!Number(id) || !type) return undefined
    const filed = getMappingModeComponent(isPrivate.value, type) ?? type
    // Taken before the wait, so that `isHere()` can tell afterwards whether the person is still in
    // the place where they tapped.
    const isHere = rememberPlace()
    const kind = type === 'article' ? type : await whileLoading(kindMadeAs(id!, filed))
    const made = { id: id!, kind, modeId: modeId ?? 0, parentId: cateId ?? 0 }
    // A 'tuopu' gets a page whatever its kind says about embedding, and so does a kind that
    // `kindOf` doesn't know.
    const isPage = kind === 'tuopu' || !kindOf(kind)?.embeds
    if (isPage) return void (isHere() && openRoute(documentRoute(made)))
    // The names shift for all but articles: a record with modeId 7 and cateId 3 gives pid 3 and
    // cateId 7.
    const params =
      kind === 'article'
        ? { id, cateId, subMain, title }
        : { thinkID: id, pid: cateId, cateId: modeId }
    // The kind is part of the key, so that article 12 and project 12 stay apart as 'article12' and
    // 'project12'.
    return { key: `${kind}${id}`, kind, params: { ...params, componentFlag: true } }
  }

  /** What puts a record under its petal, wherever that has moved. */
  function adding({ nodeKey: petal }: Petal) {
    const around = keeping(tree.value, petal)
    return async (fields: Partial<PetalRecord> & { title: string }) => {
      // Key and stamp come after the fields, so no field can replace them. The same node is
      // returned for `start` to show.
      const node = { ...fields, nodeKey: uuid(), ...stamp(author()) }
      await change(...around, { do: 'add', node, into: { of: petal } })
      return node
    }
  }

  const asked = (content: string) => confirmed({ title: '提示', content })

  async function start(petal: Petal): Promise<ShownRecord | undefined> {
    const { subMain, type = '', title, key, modeId = '', cateId = '', link = '' } = petal
    // Worked out before the first question, from the tree in which the petal was tapped.
    const add = adding(petal)
    if (!subMain) {
      if (await asked('现在开始打卡？')) await add({ title })
      return undefined
    }
    const isHealth = subMain === HEALTH
    if (isHealth && !(await asked('现在开始运动？'))) return undefined
    const tool = { subMain, modeId: String(modeId), cateId: String(cateId) }
    // No document is made for an article: the petal's own key serves as its id.
    if (type === 'article') return show(await add({ title, id: key, type, ...tool }))
    const isGame = subMain === 'game'
    if (!isGame && (type === 'link' || type === 'book')) {
      toast(`全工具中的${type}类型，后续支持！`, { duration: 2000 })
      return undefined
    }
    const isHere = rememberPlace()
    // Filled by `save` and read once the dialog is over: a string is the link of a game, an object
    // a document, undefined a failure.
    let made: MadeDocument | string | undefined
    async function save(name: string) {
      const making: Promise<typeof made> = isGame
        ? createLinked({ ...tool, title, type, link }, name, host())
        : make(tool, name)
      made = await whileLoading(making, '加载中')
      return !!made
    }
    const question = { title: isGame ? '创建游戏' : '创建思考', value: title, save }
    // A dialog that rejects gives undefined. Health has been confirmed above, so it is saved under
    // the petal's title without one.
    const name = isHealth ? title : await askText(question).catch(() => undefined)
    if (isHealth) await save(title)
    // `made` needs a test of its own, because for health the name is set even if nothing was made.
    if (name === undefined || !made) return undefined
    const fields =
      typeof made === 'string'
        ? { id: 0, type: 'game', link: made }
        : { id: made.id, type: made.kind }
    const added = await add({ title: name, ...tool, ...fields })
    // The record is added even if the person has left meanwhile; only the opening depends on where
    // they are.
    return isHere() ? show(added) : undefined
  }

  /** Today's record of what changed, one for each person. */
  async function changesOfToday(): Promise<ShownRecord | undefined> {
    const title = `${today.value}-记录变化`
    // A function, because it is asked again after the change, when the tree may hold a record from
    // elsewhere.
    const mine = () =>
      tree.value?.functions?.records?.find(
        (one) => one.title === title && String(one.uid) === store.uid,
      )
    const known = mine()
    if (known) return show(known)
    const made = await makeOfWhole(modeIds.spiralChanges, title)
    if (!made) return undefined
    // The key comes from day and person instead of chance, so two phones of one person arrive at
    // the same key.
    const node = { nodeKey: `${title}-${store.uid}`, ...made, ...stamp(author()) }
    await change({ do: 'add', node, into: 'records' })
    return keep(made, mine())
  }

  /** The flow in which all talk about the spiral. */
  async function talk(): Promise<ShownRecord | undefined> {
    const known = tree.value?.functions?.liushui
    // An entry counts only if its id is a number other than 0; otherwise a document is made.
    if (Number(known?.id)) return show(known!)
    const made = await makeOfWhole(modeIds.spiralTalk, `${record.title.value}-流水说`)
    if (!made) return undefined
    // A game may have left a place for it, without a document.
    const where = known ? undefined : { liushui: null }
    await change({ do: 'set', key: 'functions', fields: { liushui: made }, where })
    return keep(made, tree.value?.functions?.liushui)
  }

  async function makeOfWhole(mode: number, title: string): Promise<FunctionDocument | undefined> {
    const tool = { subMain: modeTenant, modeId: String(mode), cateId: String(categoryIds.thinking) }
    const made = await whileLoading(make(tool, title), '加载中')
    return made && { title, ...tool, type: made.kind, id: made.id }
  }

  /** Another phone may have been faster: then its document stays, and the one made here goes. */
  async function keep(made: FunctionDocument, stored: FunctionDocument | undefined) {
    // If this phone made 12 and the tree now holds 9, then 12 is deleted and 9 is shown.
    if (!stored || stored.id === made.id) return show(made)
    await deleteAllForever([made.id])
    return show(stored)
  }

  return { show, start, changesOfToday, talk }
}
