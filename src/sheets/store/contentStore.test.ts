import { expect, it } from 'vitest'
import { allCells } from '../core/cells'
import { convertSheet } from '../core/convert'
import type { GridSheet } from '../core/model'
import { addRows } from '../core/ops'
import { createContentStore } from './contentStore'

const cell = (text: string) => ({ text, bgcolor: '#fff', color: '#333', lsid: 0, weight: 'normal' })
const record = {
  sheettype: 'quanjing',
  type: 'dan',
  title1: '分类',
  biaoti: '题',
  onezong: '',
  jinju: '',
  jilu: ['角', '甲', '总'].map((text) => [cell(text), cell(`${text}1`)]),
}

it('hands every change to the host and keeps the names of cells while the host hands it back', async () => {
  const given: unknown[] = []
  const store = createContentStore(record, '7', (next) => given.push(next))
  const sheet = () => store.sheet('biaoti') as GridSheet
  store.edit('td11-1', { html: '<p><s>密</s></p>' })
  expect(given).toEqual([
    {
      ...record,
      jilu: record.jilu.with(1, [cell('甲'), cell('<p><s data-author="7">密</s></p>')]),
    },
  ])

  expect(await store.change('biaoti', addRows('td11-0', 1, '#eee'))).toEqual({ ok: true, msg: '' })
  const keys = allCells(sheet()).map(({ key }) => key)
  expect(new Set(keys).size).toBe(keys.length)
  const shown = sheet()
  store.reset(structuredClone(given.at(-1)))
  expect(sheet()).toBe(shown)

  expect((await store.change('biaoti', (same) => same)).ok).toBe(false)
  await store.replace('biaoti', convertSheet(sheet(), 'shuang', '#eee'))
  expect(given.at(-1)).toMatchObject({ type: 'shuang', title1: '分类', biaoti: '题' })
  await store.replace('biaoti', null)
  expect(given.at(-1)).toBeUndefined()
  expect(store.sheet('biaoti')).toBeUndefined()
})
