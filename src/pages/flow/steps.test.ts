/*
 * Checks how steps are walked through and how prompts are made from what was said in them. Trees
 * are built from raw steps by the real buildSteps, with a reader that answers from memory, and
 * tell then puts words and answers straight into a step's history. The later tests need no tree
 * and call the text functions directly.
 */
import { expect, it } from 'vitest'
import type { FlowMode, RawStep } from './flowMode'
import { generateAIPromptWord_Game } from './flowPrompt'
import {
  conclusionOf,
  containsInOrder,
  fillTemplate,
  followUpText,
  openingText,
  roundOf,
} from './stepPrompts'
import {
  allCompleted,
  branches,
  buildSteps,
  completeStep,
  findStep,
  nextOpenStep,
  nextPosition,
  pathTo,
  START,
  stepAt,
  type Position,
  type FlowStep,
  type StepRoot,
} from './flowSteps'

const step = (title: string, children?: RawStep[], more: Partial<RawStep> = {}): RawStep => ({
  type: 'aithink',
  title,
  ...(children && { children }),
  ...more,
})
/**
 * Only a step of type 'flow' gets the inner steps; for others the reader gives undefined. The
 * cateId marks the whole tree, which is how a test turns it into a long thought.
 */
const build = (steps: RawStep[], cateId = 1, inner: RawStep[] = []) =>
  buildSteps({ id: cateId, name: '试', tenant: 't', steps } as FlowMode, ({ type }) =>
    Promise.resolve(
      type === 'flow'
        ? ({ steps: inner, config: {}, tables: [] } as unknown as FlowMode)
        : undefined,
    ),
  )
const titles = (root: StepRoot, position: Position) =>
  pathTo(root, position).map(({ title }) => title)

it('the position walks through the leaves and ticks whoever is done', async () => {
  const root = await build(
    [
      step('甲', [step('甲一'), step('甲二', [step('深')])]),
      step('乙', undefined, { type: 'flow' }),
    ],
    1,
    [step('内')],
  )
  expect(titles(root, START)).toEqual(['甲', '甲一'])
  let position: Position | undefined = START
  const seen: string[] = []
  while (position) {
    seen.push(stepAt(root, position)!.title)
    // The title was pushed just before, so length - 1 is the index of the current leaf: at 甲一 the
    // next open one is 深, at the last there is none.
    expect(nextOpenStep(root, position)?.title).toBe(['深', '内', undefined][seen.length - 1])
    completeStep(root, position)
    position = nextPosition(root, position)
  }
  // Steps with children, such as 甲二 and 乙, are passed through and never stopped at.
  expect(seen).toEqual(['甲一', '深', '内'])
  expect(allCompleted(root.children)).toBe(true)
})

it('a mere chain of steps offers nothing to choose', async () => {
  expect(branches((await build([step('甲', [step('乙', [step('丙')])])])).children)).toBe(false)
  expect(branches((await build([step('甲', [step('乙'), step('丙')])])).children)).toBe(true)
  expect(allCompleted([])).toBe(false)
})

/** A step in which this was said and answered. */
function tell(node: FlowStep | undefined, said: string, answer = '', conclusion = '') {
  // The key 0 serves for steps at any place, since reading history goes through all its turns.
  node!.history = {
    0: {
      index: 0,
      myInputs: [said],
      aiOutputs: [answer],
      aiConclusions: conclusion ? [{ 结论: conclusion }] : [],
      thinkSummary: [],
    },
  }
}

it('each round of a long thought is asked with what the earlier ones brought', async () => {
  // Seven children are the rounds 0 to 6; the eighth stands for a round that doesn't exist and
  // later becomes the card game.
  const root = await build(
    Array.from({ length: 8 }, (_, at) => step(`轮${at}`)),
    1206062,
  )
  const ask = (round: number) => openingText(root, [round, 0, 0, 0], '')
  expect(ask(1)).toBe('')
  expect(roundOf(root, [1, 0, 0, 0])).toEqual({ lacksProblem: true, problem: '' })
  root.children.forEach((node, at) => tell(node, `说${at}`, `答${at}`, `得${at}`))
  expect(ask(0)).toBe('说0。')
  expect(roundOf(root, START)).toEqual({ lacksProblem: false, problem: '' })
  // One finding is enough to change the first prompt; the missing variables and stock then leave
  // their places empty.
  tell(Object.assign(root.children[7]!, { type: 'onecardgame' }), '想家')
  const problem = '我的变量是:。  我的存量是:。  想家。  说0。'
  expect(roundOf(root, START)?.problem).toBe(problem)
  expect(ask(0)).toBe(problem)
  expect(ask(1)).toBe('我的问题和情况是： 说0  说1')
  expect(ask(2)).toContain('说1  得2 。我的补充思考是： 说2')
  expect(ask(4)).toContain('第 4 轮思考链思考的是：说3。得3')
  expect(ask(6)).toMatch(/我的方案是： 答4 \s+我认为方案中的核心内涵是： 答5/)
  for (const round of [4, 5, 6]) expect(ask(round)).toContain(`我的补充思考是： 说${round}`)
  expect(ask(7)).toBeUndefined()
})

it('templates quote other steps, and ask nothing when one is missing', async () => {
  const root = await build([step('甲', undefined, { id: 'a' })])
  root.children[0]!.records = {
    myInputs: ['一\n二', '三'],
    aiOutputs: [],
    aiConclusions: [],
    thinkSummary: [],
  }
  // The line break becomes 。 and the entries are joined, so 一\n二 and 三 give 一。二三. A name without a
  // path stays as it is, and .1 picks the second entry.
  expect(fillTemplate('拆{{a.myInputs}}，{{a}}{{a.myInputs.1}}', root)).toBe('拆一。二三，{{a}}三')
  expect(fillTemplate('拆{{b.myInputs}}', root)).toBe('')
  expect(findStep(root.children, ({ id }) => id === 'b')).toBeUndefined()
})

// In the first text the four signs are found at 0, 3, 7 and 8. The second runs out after two, and
// an empty mark never holds.
it.each([
  ['标一下尺寸，再标尺', '标尺标尺', true],
  ['标尺', '标尺标尺', false],
  ['标尺', '', false],
])('%s holds %s: %s', (text, mark, holds) => expect(containsInOrder(text, mark)).toBe(holds))

it('a conclusion begins where the step says, and no pattern holds the phone up', () => {
  expect(conclusionOf('前面\n## 助手思考结论\n好', '## 助手\\s*思考结论')).toBe(
    '## 助手思考结论\n好',
  )
  // The group followed by + is refused before it runs; the lone bracket below fails to compile and
  // gives "" too.
  expect(conclusionOf('a'.repeat(5000), '(a+)+b')).toBe('')
  expect(conclusionOf('前面', '[')).toBe('')
})

it('a card adds its words to what is said about it', () => {
  const node = { type: 'onecardgame', cardInfo: { pic: '', keywords: '灯' } } as FlowStep
  expect(followUpText(node, '想家')).toBe('针对想家。结合灯。 简明回应，不要超过20字。')
})

it('a game is summed up in as many rounds as it had', () => {
  const prompt = generateAIPromptWord_Game({ process: ['问', '看', '一', '二', '终'] })
  expect(prompt).toContain(' 第2轮思考是：二')
  expect(prompt).toContain('## 5 客观认知')
  expect(generateAIPromptWord_Game({ process: ['问', '看'] })).toContain('形成的客观认知思路是：看')
})
