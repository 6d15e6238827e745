/*
 * Checks what `select` decides for a tap, from the entry, its parent's title and whether the
 * window is narrow. The cases cover entries settled by their id or type alone, tools whose address
 * is worked out from their kind, and links that either open as a page or are hosted beside the
 * menu.
 */
import { expect, it } from 'vitest'
import type { AxisItem } from './menu'
import { select } from './select'

const open = (address: string) => ({ does: 'open', address })
/**
 * Hosted pages get their parameters as strings, because they are parsed from an address, and each
 * carries `componentFlag`.
 */
const host = (path: string, params: object) => ({
  does: 'host',
  page: { path, params: { ...params, componentFlag: 'true' } },
})
/**
 * Has no link of its own. When hosted, its name keeps the mark in front.
 */
const tool = { title: '🔑 流水说', type: 'project', modeId: 107005, cateId: 106532 }
const toolPage = '/pages/modeIndex/index?modeId=107005&cateId=106532'
/**
 * Without `showOnRight` a narrow window doesn't force a page of its own, so this is hosted on a
 * phone, too.
 */
const list = { title: '全部', link: '/pages/alltool/tools' }
const home = { title: '我的家', link: '/pages/myHome/index', showOnRight: 'pc' }

// Each row holds the case's name, the entry, whether the window is narrow, and the expected
// selection.
it.each<[string, AxisItem, boolean, object]>([
  ['a record', { title: '想', id: 5 }, false, { does: 'record' }],
  ['a tool on a phone', tool, true, open(toolPage)],
  [
    'a tool on a wide window',
    tool,
    false,
    host('pages/modeIndex/index', { modeId: '107005', cateId: '106532', name: '🔑 流水说' }),
  ],
  [
    'a tool of an assembly line',
    { ...tool, link: '/pages/modeIndex/index?type=assembly' },
    true,
    open(`${toolPage}&type=assembly`),
  ],
  [
    'an article, named by its key',
    { title: '导览', type: 'article', key: '7', cateId: 0 },
    true,
    open('/pages/help/detail?id=7&cateId=0'),
  ],
  ['a flow', { title: '流', type: 'flow', modeId: 3 }, false, open('/pages/flow/flow?cateId=3')],
  [
    'an outside link',
    { title: '站', type: 'link', link: 'https://a.b/c' },
    false,
    open('https://a.b/c'),
  ],
  ['"pc" on a phone', home, true, open('/pages/myHome/index')],
  ['"pc" on a wide window', home, false, host('pages/myHome/index', { name: '我的家' })],
  ['"none"', { ...home, showOnRight: 'none' }, false, open('/pages/myHome/index')],
  [
    'a page that stands alone',
    { title: '箱', link: '/pages/cycle/index' },
    false,
    open('/pages/cycle/index'),
  ],
  [
    'the whole catalogue, also on a phone',
    list,
    true,
    host('pages/alltool/tools', { name: '全部', pname: '思考', index2: '1' }),
  ],
  [
    'a system of tools',
    { ...list, title: '情绪', key: 'emotion-system' },
    true,
    host('pages/alltool/tools', { name: '情绪', index2: '1' }),
  ],
  ['a list of lessons', { title: '课', type: 'list' }, true, { does: 'lessons' }],
  ['points', { title: '充值', type: 'charge' }, true, { does: 'charge' }],
  ['a category', { title: '类', child: [] }, true, { does: 'nothing' }],
])('%s', (_, item, isNarrow, selection) => {
  // The parent's title turns up only in the whole catalogue's `pname`.
  expect(select(item, '思考', isNarrow)).toEqual(selection)
})
