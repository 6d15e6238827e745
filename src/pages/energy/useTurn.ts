import { computed, onBeforeUnmount, shallowRef, watch } from 'vue'
import { usePaidAnswer } from '@/ai/paidAnswer'
import { answered, isOk, NO_ANSWER, showRefusal } from '@/backend/answers'
import type { EveningTurn } from '@/games/evening'
import { speakSurely } from '@/games/evenings'
import { conversation, readTurn, shortName, type Party, type Turn } from '@/games/turns'
import { toast } from '@/platform/dialogs'
import { usePageVisible } from '@/platform/pages'
import { lastKnown, readRecord } from '@/records/rewrite'
import { uuid } from '@/text/ids'
import type { OpenEvening } from './useEvening'

/** Friends play along on phones of their own: so often the board looks what they have done. */
const LOOK = 5000

/** The turn that a play is at, and the AI that speaks in it. */
export function useTurn({ play, read: readPlay }: Pick<OpenEvening, 'play' | 'read'>) {
  const turns = computed((): readonly EveningTurn[] => play.value?.turns ?? [])
  const currentId = shallowRef('')
  const turn = shallowRef<Turn>()
  const at = computed(() => turns.value.findIndex(({ id }) => id === currentId.value))
  /** The turn that has begun here, until another one is opened. */
  let newId = ''

  /** What the AI is saying, and in which turn. */
  const speaking = shallowRef<{ id: string; party: Party; name: string; text: string }>()
  /** What was said last since the board was opened; earlier speeches are read in their list. */
  const spoken = shallowRef<{ party: Party; name: string; text: string }>()
  const heard = computed(() =>
    speaking.value?.id === currentId.value ? speaking.value : spoken.value,
  )
  const nameOf = (party: Party) => shortName(turn.value?.speakers[party].name ?? '') || party

  function tellLast() {
    const last = turn.value?.speeches.at(-1)
    if (last) spoken.value = { party: last.role, name: nameOf(last.role), text: last.content }
  }

  async function read(id: string) {
    const answer = await readRecord(id)
    if (id !== currentId.value) return
    const before = turn.value
    if (isOk(answer)) turn.value = readTurn(answer.data.info)
    else if (!before) showRefusal(answer, '这一局暂时读不到')
    if (before && turn.value!.speeches.length > before.speeches.length) tellLast()
  }

  /** The open turn; when the line was down, it is asked for again. */
  async function ready() {
    if (!turn.value && currentId.value) await read(currentId.value)
    return turn.value
  }

  function switchTo(id: string) {
    if (id !== currentId.value) turn.value = undefined
    if (id !== newId) newId = ''
    currentId.value = id
    return read(id)
  }

  // Whenever the play was read again, its turn may have grown on another phone too.
  watch(
    turns,
    (list) => {
      const id = at.value < 0 ? list.at(-1)?.id : currentId.value
      if (id) void switchTo(id)
    },
    { immediate: true },
  )

  const isVisible = usePageVisible()
  const looking = setInterval(() => isVisible() && void readPlay(), LOOK)
  onBeforeUnmount(() => clearInterval(looking))

  /** A turn that was just made begins with the help. */
  function begin(id: string) {
    newId = id
    spoken.value = undefined
    return switchTo(id)
  }

  /** Takes in what this phone has just stored, and shows what somebody has said with it. */
  function written(id: string, isSpoken = false) {
    const known = lastKnown(id)
    if (id !== currentId.value || !known) return
    turn.value = readTurn(known.info)
    if (isSpoken) tellLast()
  }

  const { ask, isAsking } = usePaidAnswer({ outlivesPage: true })

  /** The AI speaks for a party, in the turn that was open when it was asked. */
  async function useAi(party: Party) {
    if (speaking.value) return toast(`请等${speaking.value.party}说完`)
    const id = currentId.value
    const messages = conversation(turn.value!, party, id === newId)
    const name = nameOf(party)
    const plain = (text: string) => text.replaceAll('*', '')
    const { text } = await ask({
      messages,
      busyTime: 15_000,
      onOrdered: () => (speaking.value = { id, party, name, text: '' }),
      onText: (_, whole) => (speaking.value = { id, party, name, text: plain(whole) }),
    })
    if (text) {
      const speech = { id: uuid(), role: party, content: plain(text) }
      const answer = await answered(speakSurely(id, speech))
      if (answer.code === NO_ANSWER) toast('网络不通，这段话有网后会自动存上')
      else if (!isOk(answer)) showRefusal(answer)
      written(id)
      if (id === currentId.value) spoken.value = { party, name, text: speech.content }
    }
    speaking.value = undefined
  }

  return {
    turns,
    currentId,
    turn,
    at,
    heard,
    isAsking,
    ready,
    switchTo,
    begin,
    written,
    useAi,
  }
}
