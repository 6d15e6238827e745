/*
 * Puts unsent changes into storage the way the different savers leave them, and expects
 * `unsentTexts` to give back the words that are new in one document. Calls here end without an
 * answer or with a refusal, so what was kept stays waiting. The tests use different document ids,
 * so that leftovers of one don't count in another.
 */
import { expect, it, vi } from 'vitest'
import { keptCall } from '@/backend/keptCall'
import { NO_ANSWER } from '@/backend/answers'
import { keptText } from '@/session/keptText'
import { setStoreValue } from '@/session/store'
import { setStorage } from '@/platform/storage'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import type { GridSheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import { unsentKey } from '@/text/ids'
import { jsonContent } from './jsonContent'
import { rescueWords } from './lostWords'
import { textParts } from './panelParts'
import { readAlbum, readParts, writeParts } from './parts'
import { sheetContent } from './sheetContent'
import { unsentTexts } from './unsentTexts'

vi.mock('@/records/rewrite', () => ({ rewrite: async () => ({ code: NO_ANSWER, msg: '' }) }))

const keep = (id: number, content: unknown) =>
  setStorage(unsentKey(7, 'whole', id), { revision: 1, content })

it('unsent words are found wherever they wait', () => {
  setStoreValue('uid', '7')
  setStorage('uid', '7')
  setStorage(unsentKey(7, 1, 'td1'), { change: { data: '<p>格</p>' } })
  // A list under "td1~" holds changes whose cell is gone, and they count. The pairs under "~"
  // don't: 到了 is missing from the expected words.
  setStorage(unsentKey(7, 1, 'td1~'), [{ change: { data: '<p>没了位置</p>' } }])
  setStorage(unsentKey(7, 1, '~'), [['td1', '<p>到了</p>']])
  // Document 12 begins with the same digit as document 1; its words must not turn up there.
  setStorage(unsentKey(7, 12, 'td1'), { change: { data: '<p>别的文档</p>' } })
  rescueWords(1, '<p>待定</p>')
  keptText('checkIn', 1).write('打卡')
  // This text is kept by page address: `id=1` makes it belong to the document, though `modeId=12`
  // stands before it.
  keptText('question', '/pages/think/project?modeId=12&id=1').write('问一句')
  keptCall('title', async () => ({ code: NO_ANSWER, msg: '', data: null })).keep(1, '新题')
  // Nobody waits for this save, so its text must be findable at once. Of the two lines only 新
  // counts, because 旧 was there before.
  void textParts.liushui.saver()(1, '旧\n新', '旧')
  expect(unsentTexts(1).toSorted()).toEqual(
    ['格', '没了位置', '待定', '打卡', '问一句', '新题', '新'].toSorted(),
  )
})

it('words of a change that was refused after its page had closed can still be taken along', async () => {
  setStoreValue('uid', '7')
  setStorage('uid', '7')
  const gone = async () => ({ code: 700, msg: '已删除', data: null })
  // A title is plain text: its "<" must come back as it was typed, not be taken for the start of a
  // tag.
  await keptCall('title', gone, { isWhole: true })(4, '三分 < 七分')
  const node = { nodeKey: 'a', title: '离线写的一步' }
  await keptCall('steps', gone)(4, { edits: [{ do: 'add', node, into: 'steps' }] })
  await vi.waitFor(() => expect(unsentTexts(4)).toEqual(['三分 < 七分', '离线写的一步']))
})

it.each([
  ['an album', readAlbum],
  ['any other', readParts],
])('of a document kept whole only what is new counts: %s', (_, read) => {
  setStoreValue('uid', '7')
  const sheet = newSheet({ row: ['角', 'A'], col: ['1', '总'] }, 'quanjing')!
  const text = writeParts([{ value: [] }, { value: [writeContentSheet(sheet)] }])
  const content = sheetContent(
    read(text),
    { uid: '7', random: Math.random, changed: () => {} },
    read,
  )
  const [shown] = content.store.groups.flat() as GridSheet[]
  // Row 0 and the first cell of each row are heads, so `rows[1][1]` is the first cell to write in.
  // The heads 角, A, 1 and 总 are kept along with it but must not be listed.
  content.store.edit(shown!.layers[0]!.rows[1]![1]!.key, { html: '<p>离线写的</p>' })
  keep(2, content.keep())
  expect(unsentTexts(2)).toEqual(['离线写的'])
})

it('nor are the words of a diagram taken for new that were stored', () => {
  setStoreValue('uid', '7')
  const content = jsonContent(
    '{"cells":["旧"]}',
    (text) => JSON.parse(text) as object,
    () => {},
  )
  // The kept content holds both words; 旧 was in the stored text already, which leaves 新.
  content.change(() => ({ cells: ['旧', '新'] }))
  keep(3, content.keep())
  expect(unsentTexts(3)).toEqual(['新'])
})
