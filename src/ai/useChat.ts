import { getCurrentScope, onScopeDispose, ref } from 'vue'
import { copyText } from '@/platform/clipboard'
import { confirmed, toast } from '@/platform/dialogs'
import { buildAddress, currentPath } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { fieldText } from '@/session/keptText'
import { purse, readPurse } from '@/session/purse'
import { requireLogin } from '@/session/session'
import {
  addPiece,
  beginTurn,
  copiedText,
  failTurn,
  finishTurn,
  greet,
  greetedRole,
  greeting,
  greetingText,
  questionOf,
  relayMessages,
  removeEntry,
  retryTurn,
  roleOf,
  stoppedText,
  type AiChatMessage,
  type ChatTurn,
} from './chatTurns'
import { checkPoints, usePaidAnswer } from './paidAnswer'

/** Words that differ between the docked panel and the chat page. */
const places = {
  panel: {
    full: '对话已结束',
    whatToDo: '本轮对话已超出最大长度限制\n请点击上方的 清空 按纽\n或点击 X 号删除部分对话',
  },
  page: {
    full: '已达到最大长度限制',
    whatToDo: '请点击上方的 开启新对话 按纽\n或点击 X 号删除部分对话',
  },
}

const BUSY = 15_000
const SAVE_PAUSE = 600

const tell = (title: string, content: string) =>
  void confirmed({ title, content, showCancel: false })

/**
 * A conversation with the AI. `save` stores it: with each question, shortly after the last piece of
 * each answer, and at once when the panel goes. On the chat page a running answer is finished and stored even then.
 */
export function useChat(place: 'panel' | 'page', save: (messages: AiChatMessage[]) => unknown) {
  const role = () => String(getStorage('juese') || '')
  const messages = ref<AiChatMessage[]>([greeting(place === 'page' ? '你好。' : undefined)])
  const text = fieldText('question', place === 'panel' ? currentPath() : '')
  /** The role as the user typed it. */
  const nick = ref('')
  /** 1: the conversation has reached its greatest length. */
  const endChat = ref(0)
  const showDel = ref(false)
  const answers = usePaidAnswer({ several: true, outlivesPage: place === 'page' })

  let timer: ReturnType<typeof setTimeout> | undefined
  async function saveNow() {
    clearTimeout(timer)
    timer = undefined
    await save(messages.value)
  }
  /** Saves what waits for it, before something else looks at the record or the app sleeps. */
  async function flush() {
    if (timer !== undefined) await saveNow()
  }
  function saveSoon() {
    clearTimeout(timer)
    timer = setTimeout(() => void saveNow(), SAVE_PAUSE)
  }
  if (place === 'panel' && getCurrentScope()) {
    // The answer has been stopped by now, and what arrived of it is in the list.
    onScopeDispose(() => void flush())
  }

  /** Greets in the role that was chosen last; without one a stored conversation keeps its own. */
  function startRole() {
    if (!role()) return
    nick.value = role()
    greet(messages.value, greetingText(place, nick.value))
  }

  function setRole(typed: string) {
    nick.value = typed
    setStorage('juese', roleOf(typed))
    greet(messages.value, greetingText(place, roleOf(typed)))
  }

  /** Shows a conversation and adds to its list. */
  function open(stored: AiChatMessage[], isFull = false) {
    messages.value = stored
    nick.value = greetedRole(stored)
    endChat.value = Number(isFull)
    showDel.value = isFull
  }

  /** What the AI said about it isn't this app's opinion; said once for each answer. */
  function disclaim(whole: string, turn: ChatTurn & { isDisclaimed?: boolean }) {
    if (place !== 'page' || turn.isDisclaimed || whole.indexOf('台湾') < 1) return
    turn.isDisclaimed = true
    tell('严正声明', '台湾是中华人民共和国不可分割的一部分。AI的观点不代表本站的观点，请注意甄别。')
  }

  /** Puts a question; `again` is an earlier one that this replaces, with all that followed it. */
  async function put(content: string, again?: AiChatMessage) {
    // A guest finds the question again after the login.
    const back = buildAddress(currentPath(), place === 'page' ? { text: content } : {})
    if (!(await requireLogin(back))) return
    if (!purse.score && !(await checkPoints())) return
    if (endChat.value) return tell(places[place].full, places[place].whatToDo)
    if (!content.trim()) return

    const list = messages.value
    const before = again ? list.slice(0, list.indexOf(again)) : list
    let turn: ChatTurn | undefined
    const { ending } = await answers.ask({
      messages: relayMessages([...before, { content, my: true, mode: 0 }]),
      model: 'createChatCompletionStreamed',
      busyTime: BUSY,
      isPriceShown: true,
      onOrdered() {
        // What was typed meanwhile is another question.
        if (text.value.startsWith(content)) text.value = text.value.slice(content.length)
        turn = again ? retryTurn(list, again) : beginTurn(list, content)
        void readPurse().catch(() => {})
        // A phone that sleeps or dies over the answer has the question.
        void saveNow()
      },
      onText(added, whole) {
        addPiece(list, turn!, added)
        // In a document others read along, and for them it goes on.
        if (place === 'page' && turn!.answer) turn!.answer.isGrowing = true
        disclaim(whole, turn!)
        saveSoon()
      },
      onFail: (message) => failTurn(turn!, message),
    })
    if (!turn) return
    if (turn.answer) turn.answer.isGrowing = undefined
    if (ending === 'done') finishTurn(turn, getStorage('longtip1') !== 'ok')
    if (ending === 'stopped') {
      turn.question.loading = false
      if (!turn.answer) failTurn(turn, stoppedText)
    }
    if (ending === 'full') {
      endChat.value = 1
      showDel.value = true
      tell(places[place].full, places[place].whatToDo)
    }
    saveSoon()
  }

  /** Asks once more what this entry asked or answered. */
  async function retry(entry: AiChatMessage) {
    const question = questionOf(messages.value, entry)
    if (!question) return
    const isLast = question === messages.value.findLast(({ my }) => my)
    const content = '重新回答会删除这之后的对话，是否继续？'
    if (isLast || (await confirmed({ content }))) await put(String(question.content), question)
  }

  function remove(entry: AiChatMessage) {
    removeEntry(messages.value, entry)
    endChat.value = 0
    saveSoon()
  }

  function clear() {
    answers.stop()
    nick.value = role()
    messages.value = [greeting(greetingText(place, nick.value))]
    endChat.value = 0
    void saveNow()
  }

  /** An answer takes its HTML along. */
  async function copy({ content, my }: AiChatMessage, htmlOf: (text: string) => string) {
    if (typeof content !== 'string') return
    const copied = copiedText(content)
    if (!(await copyText(copied, my ? '' : htmlOf(copied)))) return
    setStorage('longtip1', 'ok')
    toast('已复制到粘贴板')
  }

  return {
    messages,
    text,
    nick,
    endChat,
    showDel,
    isAsking: answers.isAsking,
    running: answers.running,
    stop: answers.stop,
    flush,
    send: () => put(text.value),
    startRole,
    setRole,
    open,
    retry,
    remove,
    clear,
    copy,
  }
}

export type Chat = ReturnType<typeof useChat>
