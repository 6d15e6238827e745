/*
 * Checks how the two catalogue pages are joined, parsed, grouped and searched, how a record's
 * `audio` leads to a tool's name, and how stored templates are read.
 */
import { expect, test, vi } from 'vitest'
import { parseTemplate, storedMode } from './modeTemplate'
import {
  joinCatalogue,
  modeNameOf,
  modeNames,
  parseTools,
  searchTools,
  toolGroups,
} from './toolCatalogue'

vi.mock('@/platform/dialogs', () => ({}))

/**
 * The second line is the withdrawn tool. The third has its group renamed on joining, so it lands
 * beside the first and that group counts two.
 */
const first = `四种工具类型,流水说,corvessa,107005,106532,zuhe,记录,,——,,
五种工具类型,流程标尺,corvessa,171075,122322,zuhe,五种工具类型,,——
五种工具类型,AB 说,corvessa,17005,122322,zuhe,记录,,——,,`
/**
 * The blank before the first comma is trimmed to an empty group, which makes that line a note.
 */
const second =
  ' ,注释\n素养,情绪日记,tamrix,7005,122322,zuhe,情绪,,——,/pages/a?b=1,10002\r\n素养,一篇文章,tamrix,0,122322,article,,77'
const tools = parseTools(joinCatalogue(first, second))

test('both pages make one catalogue, without notes and withdrawn tools', () => {
  expect(toolGroups(tools).map(({ name, child }) => [name, child.length])).toEqual([
    ['四种工具类型', 2],
    ['素养', 2],
  ])
  expect(tools[2]).toMatchObject({ link: '/pages/a?b=1', merId: '10002', key: '' })
  // Six characters are within the limit of ten, so the first page is ignored.
  expect(joinCatalogue('只是一行说明', second)).toBe(second)
  expect(searchTools(toolGroups(tools), 'aB').flatMap(({ child }) => child)).toHaveLength(1)
})

// With mode 0 a parent still counts as made, and the key "0" gives 学习消化; with both 0 there is no
// name.
test.each([
  ['zuhe,7005,122322,0', '情绪日记'],
  ['zuhe,5,122322,9', '学习消化'],
  ['tucao,120132,106532,0', '答案书'],
  ['project,0,106532,0', '学习消化'],
  ['project,0,0,0', ''],
  ['zuhe,5,122322,0', ''],
  ['', ''],
])('a record made with "%s" is listed as "%s"', (audio, name) => {
  expect(modeNameOf({ audio }, modeNames(tools))).toBe(name)
})

test('templates are read as proper JSON and as older hands wrote them', () => {
  const sheet = { sheettype: 'liushui', title: "what's up" }
  const proper = JSON.stringify({ switch: [{ 1: sheet }] })
  expect(parseTemplate(proper)).toEqual({ switch: [{ 1: sheet }] })
  expect(parseTemplate("{'issecret':1,'switch':[]}")).toEqual({ issecret: 1, switch: [] })
  expect(parseTemplate('no template')).toBeUndefined()
  const mode = { info: { id: 5 }, extJson: { data: proper } }
  for (const modeData of [mode, { data: mode }])
    expect(storedMode({ modeData: JSON.stringify(modeData) })).toEqual(mode)
})
