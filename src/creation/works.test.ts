/*
 * Checks how raw records become cards: the state, the cover, the text and the place of each. The
 * records hold only the fields a case depends on, so the fallbacks in `card` are exercised too.
 */
import { expect, test } from 'vitest'
import { aiShelves, cleanPrompt, peopleShelves, stateOf } from './works'

/**
 * Taken by position, so the order of `aiShelves` matters here.
 */
const [pictures, songs, videos] = aiShelves

test('a record with three pictures gives three cards, which keep their places when one goes', () => {
  const record = { id: 7, current: 'success', name: '猫', images: 'a.png,b.png,c.png' }
  const shown = (images: string) =>
    pictures!.cards({ ...record, images }).map(({ index, picture }) => [index, picture])
  expect(shown(record.images)).toEqual([
    [0, 'a.png'],
    [1, 'b.png'],
    [2, 'c.png'],
  ])
  // The empty middle place gives no card, yet the last keeps index 2: deleting sends that index
  // along with the id.
  expect(shown('a.png,,c.png')).toEqual([
    [0, 'a.png'],
    [2, 'c.png'],
  ])
})

// A known word wins over the result, in whatever case it is written; an empty, missing or unknown
// one leaves the decision to whether there is a result.
test.each([
  ['Completed', false, 'done'],
  ['ERROR', true, 'failed'],
  ['', true, 'done'],
  ['training', false, 'pending'],
  [undefined, false, 'pending'],
] as const)('the word %s with a result %s means %s', (word, hasResult, state) => {
  expect(stateOf(word, hasResult)).toBe(state)
})

test('what isn’t finished has one card, with the picture of its state', () => {
  const record = { id: 1, name: '晚安', prompt: '月亮' }
  expect(songs!.cards(record)).toMatchObject([{ state: 'pending', text: '晚安' }])
  // Videos pass the prompt as their text, which overrides the name that the song above shows.
  expect(videos!.cards({ ...record, current: 'failed' })).toMatchObject([
    { cover: '/static/image/fail.png', text: '月亮' },
  ])
  // `current_status` is read only where `current` is missing.
  expect(peopleShelves[0]!.cards({ ...record, current_status: 'fail' })).toMatchObject([
    { state: 'failed' },
  ])
})

test('a prompt is shown without its address and options, under a nameless picture too', () => {
  const prompt = 'https://a.b/c.png 一只猫 --ar 1:1'
  // The address goes up to the next space, which stays in front; the options go together with the
  // space before them.
  expect(cleanPrompt(prompt)).toBe(' 一只猫')
  expect(pictures!.cards({ id: 1, images: 'a.png', prompt })).toMatchObject([{ text: ' 一只猫' }])
})

test('people show themselves: a film without a cover its first frame, a face in training its picture', () => {
  const [films, faces] = peopleShelves
  const film = { id: 1, current_status: 'success', result: 'a.mp4' }
  // The film is handed over only when it is done and has no cover of its own.
  expect(films!.cards(film)).toMatchObject([{ film: 'a.mp4' }])
  expect(films!.cards({ ...film, result_cover: 'a.png' })).toMatchObject([{ cover: 'a.png' }])
  const face = { id: 2, current_status: 'training', decode_img: 'me.png' }
  expect(faces!.cards(face)).toMatchObject([{ state: 'pending', cover: 'me.png' }])
})
