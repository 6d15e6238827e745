/*
 * Takes tools from a help text through sheets to a written template, then reads that template back
 * with `parseTemplate`, so both ends have to agree. `sheetsFrom` gives the sheets that the first
 * two tests write out; the last one joins finished templates.
 */
import { expect, it } from 'vitest'
import { parseTemplate } from '@/records/modeTemplate'
import { readGroups, sheetsOf } from '@/sheets/core/contentGroups'
import { firstGroups } from './contentSheets'
import { templateText, toolEntries, toolKind, withPage } from './toolTemplate'

const sheetsFrom = (help: string) =>
  toolEntries(help).flatMap(
    (entry) => sheetsOf(readGroups(firstGroups([entry], '', { isEmpty: false, count: 1 })))[0]!,
  )

it('a help text names the flows of a tool, and the tool is written as a template', () => {
  // Both colons count, and the comma inside a name becomes "，", since "," separates column names.
  // The last "流水：" has no "1-9" behind it, so the output sheet gets number 3.
  const sheets = sheetsFrom('先写流水:情绪1-9，再写\n流水：吃,住 1-9。不算：流水：身体2')
  expect(sheets.map(({ title }) => title.html)).toEqual([
    '<p>1. 情绪</p>',
    '<p>2. 吃，住</p>',
    '<p>3. 输出</p>',
  ])
  const text = templateText(sheets)
  expect(text).not.toContain('"')
  expect(parseTemplate(text)?.switch).toMatchObject([
    {
      1: { title: '1. 情绪', biaoti: '情绪1,情绪2,情绪3,情绪4,情绪5,情绪6,情绪7,情绪8,情绪9' },
      3: { sheettype: 'quanjing', type: 'luoxuan', col: ['主题1', '主题2', '主题3', '单列总结'] },
    },
  ])
  expect(toolKind(text)).toBe('zuhe')
})

it('a tool tells nobody its maker’s private words', () => {
  const [flow] = sheetsFrom('流水：情绪1-9')
  const html = '<p>情绪<s data-author="1">妈</s></p>'
  const text = templateText([{ ...flow!, title: { ...flow!.title, html } }])
  expect(parseTemplate(text)?.switch).toMatchObject([{ 1: { title: '情绪' } }])
})

it('another page joins a template when both can be read', () => {
  const page = "{'switch':[{'1':{'title':'一'}}]}"
  // The first joining labels its pages 模式1 and 模式2; the second keeps these and adds only 模式3.
  const two = withPage(page, page)!
  expect(parseTemplate(withPage(two, page))?.switch?.map(({ switchText }) => switchText)).toEqual([
    '模式1',
    '模式2',
    '模式3',
  ])
  expect(withPage(page, '不是模板')).toBeUndefined()
})
