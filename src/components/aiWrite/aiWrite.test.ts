/*
 * Checks that loosely written template text is read into tabs, and that a blank is filled from its
 * hint.
 */
import { expect, test } from 'vitest'
import { fillTemplate, readTemplates } from './writeTemplates'

test('templates are read as editors write them', () => {
  // The back quotes make JSON5 refuse the first reading; the second, with those blocks quoted,
  // succeeds and keeps the line break.
  const page = `[{name:'工作', child:[
    {title:'发言稿', desc:'三分钟', prompt:\`说"人话"，
分三段\`, contentData:[{type:'text',text:'场合是'}, {type:'input',tip:'公司年会',value:'',width:120},]},
  ]}, // 更多以后再加
  {name:'生活', child:[{title:'信'}]}]`
  const tabs = readTemplates(page)
  expect(tabs.map(({ name, child }) => [name, child.length])).toEqual([
    ['全部', 2],
    ['工作', 1],
    ['生活', 1],
  ])
  const [speech] = tabs[0]!.child
  expect(speech!.prompt).toBe('说"人话"，\n分三段')
  expect(fillTemplate(speech!.contentData)).toBe('场合是公司年会')
  expect(readTemplates('<html>')).toEqual([])
})
