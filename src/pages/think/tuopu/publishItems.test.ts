/*
 * Checks which documents `publishItems` opens without consent, using records made through the same
 * calls as the app. Of three drafts in one step, only the part that nothing links to may be
 * published.
 */
import { marks } from '@/records/marks'
import { expect, test, vi } from 'vitest'
import { computed, shallowRef } from 'vue'
import type { OpenedDocument } from '@/documents/openDocument'
import { confirmed } from '@/platform/dialogs'
import { newRecord } from '@/records/newRecord'
import { readRecord } from '@/records/rewrite'
import { signedIn } from '@/session/signedIn.fixture'
import { publishItems } from './publishItems'
import type { Item } from './topology'

// The answer is always no, so whatever needs consent stays a draft.
vi.mock('@/platform/dialogs', () => ({ confirmed: vi.fn(async () => false), toast: vi.fn() }))

test('what is only linked isn’t published unasked, whatever items a friend makes of it', async () => {
  signedIn()
  const make = async (descript: string, content = '') =>
    (await newRecord('author', { title: '日记', descript, content })).data.id
  const [part, diary] = [await make(marks.part), await make('更新')]
  const ofAnother = await make(marks.part)
  const item = (id: number): Item => ({ nodeKey: String(id), title: '', id, moduletype: 'project' })
  // Has the id of `ofAnother`, which also stands in the step as a plain item. One entry with a
  // `type` is enough to make `publishItems` treat that id as linked.
  const linked = { ...item(ofAnother), nodeKey: 'l', type: 'locallink' } as const
  const children = [...[part, diary, ofAnother].map(item), linked]
  const steps = computed(() => [{ nodeKey: 's', title: '', children }])
  const topology = await make('更新', JSON.stringify({ steps: steps.value }))
  const opened = shallowRef({ article: (await readRecord(topology)).data.info } as OpenedDocument)

  await publishItems({ opened, steps })
  // One question covers both the diary and the linked part.
  expect(confirmed).toHaveBeenCalledOnce()
  const isDraft = async (id: number) => (await readRecord(id)).data.info.isDraft
  const drafts = await Promise.all([part, diary, ofAnother].map(isDraft))
  expect(drafts).toEqual([false, true, true])
})
