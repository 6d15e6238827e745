/*
 * Takes the AI steps along the path of a real document: templates on disk become sheets, the
 * sheets become a prompt, a demo writer answers it, and the outline read from the answer is laid
 * into the cells of the step's group. Separate tables pin which groups the modes work on and how a
 * new description enters a cell.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { OutlineReader } from '@/ai/answerReader'
import { promptRouter } from '@/ai/prompts/generatePrompt'
import { initSheet } from '@/sheets/core/initSheet.fixture'
import type { SheetTemplate } from '@/sheets/core/model'
import { answerCells } from '@/sheets/fill/answerCells'
import { extractTextFromHTML } from '@/text/html'
import { writeAnswer } from '../../server/ai/demo/model'
import { aiSteps, introCell, promptSheet } from './aiSteps'

interface Mode {
  id: number
  template: { switch: Record<string, SheetTemplate | string>[] }
}

const folder = 'server/content/modes'
const modes = readdirSync(folder)
  .map((file) => JSON.parse(readFileSync(`${folder}/${file}`, 'utf8')) as Mode)
  .filter(({ id }) => aiSteps(id).length)

const { generatePrompt } = promptRouter({
  chouBiaoChi: async () => '学习内容',
  random: () => 0,
  stored: () => '',
})

// The first list skips 7 because introGroup names that group as the one holding the description,
// and no step fills it.
it('knows the steps of three kinds of thinking', () => {
  const groups = (modeId: number) => aiSteps(modeId).map(({ group }) => group)
  expect(groups(172434)).toEqual([0, 1, 2, 3, 4, 5, 6, 8])
  expect(groups(201722)).toEqual([0, 1, 2])
  expect(groups(198417)).toEqual([0, 1])
  expect(groups(300111)).toEqual([])
})

it.each(
  modes.flatMap(({ id, template }) =>
    // A script is no outline.
    aiSteps(id)
      .filter((step) => step.id !== 'script')
      .map((step) => [id, step.id, step, template] as const),
  ),
)(
  'mode %i has a sheet and a prompt for %s, whose answer fits',
  async (cateId, id, { group, chain }, template) => {
    // Strings among the template's entries are dropped before the sheets are numbered, so that a
    // step's group can serve as an index into sheets; counting them would shift the groups behind
    // them.
    const entries = Object.values(template.switch[0]!).filter((entry) => typeof entry === 'object')
    const sheets = entries.map((entry) => initSheet(0, entry, entry.sheettype!, 1, '早起')![0])
    const prompt = await generatePrompt({
      cateId,
      stepIdNoGoto: id,
      thinkTitle: '早起',
      thinkIntro: '起不来',
      extJson: { thinkIntro: '起不来', studyCon: '早睡早起' },
      tablesData: sheets.map((sheet) => [promptSheet(sheet)]),
    })
    const reader = new OutlineReader()
    reader.add(writeAnswer(prompt))
    const cells = answerCells(sheets[group]!, reader.outline, undefined, chain)
    expect(cells.size).toBeGreaterThan(6)
    expect(sheets[group]!.kind === 'lian').toBe(!!chain)
  },
)

// The last two cases hold a person's own words: with no old description in the cell the new one
// goes behind them, while an old one is replaced where it stands.
it.each([
  ['', '新描述'],
  ['在这里写描述', '新描述'],
  ['<p>旧描述</p>', '新描述'],
  ['<p>我自己写的</p>', '我自己写的新描述'],
  ['<p>旧描述</p><p>我自己写的</p>', '新描述我自己写的'],
])(
  'a new description takes the place of the old one in “%s”, and of nothing else',
  (cell, text) => {
    expect(extractTextFromHTML(introCell(cell, '新描述', '旧描述'))).toBe(text)
  },
)
