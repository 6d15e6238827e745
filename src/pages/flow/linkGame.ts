/*
 * Sends a player from a step into a game and takes the resulting picture back into the
 * conversation. Both ways pass through storage: goToGame clears PICTURE and leaves the way back in
 * FROM, and takeCard later reads PICTURE and removes it.
 */
import { FROM, PICTURE } from '@/games/flowVisit'
import { store } from '@/session/store'
import { confirmed, whileLoading } from '@/platform/dialogs'
import { openPage, rememberPlace } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { loadGames } from '@/records/gameCatalogue'
import { handleStartGame } from '@/records/startGame'
import type { Conversation } from './conversation'
import type { FlowStep } from './flowSteps'

/** Leads from a step into a game, which brings its player back here with a card. */
export async function goToGame(talk: Conversation, step: FlowStep) {
  if (!step.url?.includes('pages/game')) return
  if (!(await confirmed({ title: '提示', content: `进入 ${step.title}？` }))) return
  // For pages/game/index?name=abc&x=1 this gives abc; without a name it gives an empty string.
  const name = /[?&]name=([^&]*)/.exec(step.url)?.[1] ?? ''
  const games = await loadGames().catch(() => [])
  const game = games.find(({ en }) => en === name)
  if (!game) return
  talk.began()
  const isHere = rememberPlace()
  const id = await whileLoading(handleStartGame(game))
  if (!id) return
  step.link = `/pages/game/index?name=${name}&gameId=${id}`
  step.title = game.name
  talk.show('link', { title: game.name, link: step.link })
  await talk.save()
  removeStorage(PICTURE)
  // Read only after the save, which gives a new conversation its article id.
  const { id: article } = talk.place
  setStorage(FROM, { fromFlow: true, cateId: talk.mode.id, id: article, timestamp: Date.now() })
  if (store.token && isHere()) openPage(step.link)
}

/** Takes up the card that a game has left for this conversation; true when there was one. */
export function takeCard(talk: Conversation): boolean {
  const url = getStorage<string>(PICTURE)
  if (!url || !talk.isMine) return false
  talk.began()
  talk.show('image', { url, haveCard: true, type: 'linkgame' })
  talk.say('一旦有触动，请抓住触点，沿着触点，说一说。')
  talk.keepNow()
  // Removed only after keepNow, so the picture's address isn't dropped before the conversation has
  // been handed to the journal.
  removeStorage(PICTURE)
  return true
}
