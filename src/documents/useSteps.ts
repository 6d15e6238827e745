import { computed, onBeforeUnmount, shallowRef } from 'vue'
import {
  answered,
  isClosed,
  isNone,
  isOk,
  isStrange,
  isUndecided,
  showRefusal,
  type ApiResponse,
} from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import { cmsArticleDetail, type ArticleDetail } from '@/backend/operations'
import { confirmed, toast } from '@/platform/dialogs'
import { tellAtRest } from '@/platform/dialogs/handRests'
import { onPageHide, onPageShow } from '@/platform/pages'
import { network } from '@/platform/system'
import { templateOf } from '@/records/modeTemplate'
import { hold, isOlder, lastKnown, rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { writeStored } from '@/text/storedText'
import type { OpenedDocument } from './openDocument'
import { keepAnswer } from './phoneCopy'
import { isDocument, noDocument } from './parts'
import { editSteps, findNode, readSteps, removal, type StepEdit, type StepTree } from './stepTree'
import { useOpening, type DocumentLink } from './useOpening'

const SHOWN = 5000
const HIDDEN = 28_000

interface Change {
  readonly edits: readonly StepEdit[]
  /** What a document begins with that has nothing stored yet. */
  readonly start?: StepTree
}

const changed = <Tree extends StepTree>(tree: Tree, { edits }: Change): Tree =>
  edits.reduce(editSteps, tree)

const sendChange = keptCall<Change>('steps', (id, change) =>
  rewrite(id, ({ info }) => {
    const tree = readSteps(info.content) ?? change.start
    const next = tree && changed(tree, change)
    return next === tree ? undefined : { content: writeStored(next) }
  }),
)

/**
 * An open document whose article holds a structure of steps that several people change. Each change goes
 * into the newest structure; what waits on this phone shows on top of what is stored.
 */
export function useSteps<Tree extends StepTree>(
  page: { isEmbedded: boolean },
  /** Once, when it shows. */
  begun: (found: OpenedDocument) => unknown,
) {
  const stored = shallowRef<Tree>()
  const unsent = shallowRef<readonly Change[]>([])
  const tree = computed(() => stored.value && unsent.value.reduce<Tree>(changed, stored.value))
  /** The structure of the document's mode. */
  let start: Tree | undefined
  let asked = 0
  /** The newest reading that was taken in. */
  let newest: ArticleDetail['info'] | undefined
  let isClosedNow = false
  let isDeleted = false
  let wanted: DocumentLink | undefined
  let isGone = false
  let pause = SHOWN
  let timer: ReturnType<typeof setTimeout> | undefined

  function learn({ info }: ArticleDetail) {
    if (info.id !== opened.value?.article.id) return
    if (!isOlder(info, newest)) {
      newest = info
      stored.value = readSteps<Tree>(info.content) ?? start
    }
    unsent.value = sendChange.allWaiting(info.id)
  }

  /** Makes changes that belong together. False when they were refused, and then the person knows. */
  async function change(...edits: StepEdit[]): Promise<boolean> {
    const document = opened.value
    if (!document || !edits.length) return true
    const { id } = document.article
    const isNew = stored.value === start
    const call = sendChange(id, { edits, ...(isNew && { start }) })
    unsent.value = sendChange.allWaiting(id)
    const answer = await call
    const known = lastKnown(id)
    if (known) {
      learn(known)
      keepAnswer(`document-${id}`, { ...document, article: known.info, extJson: known.extJson })
    } else void refresh()
    if (isOk(answer) || isUndecided(answer)) return true // it waits on the phone
    return showRefusal(answer)
  }

  /** Deletes an entry with all in it, and asks again when others put something there meanwhile. */
  async function remove(key: string): Promise<boolean> {
    const found = tree.value && findNode(tree.value, key)
    if (!found) return true
    if (!(await change(removal(found.node)))) return false
    if (!tree.value || !findNode(tree.value, key)) return true
    const content = '刚才有人在这里写了新的内容，仍然删除吗？'
    return (await confirmed({ content })) && remove(key)
  }

  /** Another person may have closed the document, or opened it again. */
  async function tellClosing(answer: ApiResponse) {
    if (isClosed(answer) === isClosedNow || !(isOk(answer) || isClosed(answer))) return
    isClosedNow = isClosed(answer)
    await tellAtRest(isClosedNow ? '分享已关闭！' : '分享已恢复！')
  }

  /** What its documents still take in, nobody finds again. */
  function tellDeletion() {
    isDeleted = true
    return tellAtRest('这份文档刚刚被删除了。还要留着的文字，请先复制再离开。')
  }

  async function refresh() {
    clearTimeout(timer)
    const mine = asked
    const id = opened.value?.article.id ?? (isClosedNow ? wanted?.id : undefined)
    if (!id) return
    const answer = await answered(cmsArticleDetail(id, store.token))
    if (mine !== asked) return
    void tellClosing(answer)
    if (isNone(answer) && opened.value && !isDeleted) void tellDeletion()
    if (isOk(answer) && !opened.value) return void open(wanted!)
    // An answer that left before the last change says nothing new.
    if (isOk(answer) && !isOlder(answer.data.info, lastKnown(id)?.info ?? newest)) {
      hold(answer.data)
      learn(answer.data)
    }
    follow()
  }
  function follow() {
    clearTimeout(timer)
    if (!isGone) timer = setTimeout(refresh, pause)
  }
  onPageShow(() => {
    if (pause === SHOWN) return
    pause = SHOWN
    void refresh()
  })
  onPageHide(() => void (pause = HIDDEN))
  onBeforeUnmount(() => {
    isGone = true
    asked++
    clearTimeout(timer)
  })

  const {
    opened,
    record,
    state,
    open: openLink,
  } = useOpening(page, {
    close() {
      asked++
      clearTimeout(timer)
      stored.value = undefined
    },
    prepare: async ({ article }) =>
      !!readSteps(article.content) || isDocument(article) || noDocument,
    begin(found) {
      const { article, extJson, mode } = found
      const isFirst = state.value !== 'shown'
      start = readSteps<Tree>(templateOf(mode, mode.info.type)?.switch)
      newest = undefined
      learn({ info: article, extJson })
      if (isFirst) begun(found)
      follow()
    },
    tell(answer) {
      if (!isClosed(answer)) return undefined
      isClosedNow = true
      follow() // it shows as soon as it is open again
      // Whoever may not open it came by a link that has lapsed.
      return isStrange(answer) ? undefined : '分享已关闭！'
    },
    renamed: () => toast('改名成功'),
  })

  function open(link: DocumentLink) {
    wanted = link
    isClosedNow = isDeleted = false
    return openLink(link)
  }

  const notice = computed(() =>
    unsent.value.length && !network.value ? '改动先存在手机里，有网再发送' : undefined,
  )

  return { opened, state, record, tree, notice, change, remove, open }
}
