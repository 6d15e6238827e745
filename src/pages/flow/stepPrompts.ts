// What a step asks its assistant, made of what was said in this step and in others.
import {
  findStep,
  parentOf,
  placeOf,
  type Position,
  type StepHistory,
  type FlowStep,
  type StepRoot,
} from './flowSteps'

/** Steps of particular ways of thinking, told by the ids that their content has. */
export const stepIds = {
  /** Their children are the rounds of one long thought. */
  rounds: ['1206062', '1207063'],
  firstRound: '1206063',
  variables: '1206978',
  stock: '1206979',
  market: '1208083',
  /** Taking something apart in three steps. */
  takeApart: '1208027',
  parts: ['1206600', '1208028', '1208029'],
  studyThenAsk: '1209286',
  hiddenStudy: '1209164',
  ruler: '1208873',
  talksOn: '1206550',
}

export const idOf = ({ cateId }: { cateId?: unknown }) => String(cateId ?? '')

export const joinAndFormat = (texts: readonly string[] = [], mark = '。') =>
  texts.map((text) => text.replace(/\r?\n/g, mark)).join('')

export const joinAiConclusions = (list: readonly Record<string, string>[] = []) =>
  list
    .flatMap((sections) => Object.values(sections).filter(Boolean))
    .join(' ')
    .trim()

type Texts = 'myInputs' | 'aiOutputs'
export const historyOf = (step: FlowStep | undefined): StepHistory[] =>
  Object.values(step?.history ?? {}).flatMap((turn) => (Array.isArray(turn) || !turn ? [] : turn))
/** Everything that was said, or answered, in a step. */
export const textsOf = (step: FlowStep | undefined, kind: Texts) =>
  joinAndFormat(historyOf(step).flatMap((entry) => entry[kind]))
const conclusionsOf = (step: FlowStep | undefined) =>
  joinAiConclusions(historyOf(step).flatMap(({ aiConclusions }) => aiConclusions))

/** A line break and seven tabs, between the rounds that a prompt sums up. */
const SEP = `\n${'\t'.repeat(7)}`

/** The text of a round; "" when the person has to say something first, undefined for no such round. */
function roundText(root: StepRoot, rounds: readonly FlowStep[], round: number): string | undefined {
  const [problem, ...inputs] = rounds.map((step) => textsOf(step, 'myInputs'))
  const conclusion = (at: number) => conclusionsOf(rounds[at])
  const output = (at: number) => textsOf(rounds[at], 'aiOutputs')
  const input = (at: number) => inputs[at - 1] ?? ''
  const all = (...texts: (string | undefined)[]) => texts.some(Boolean)
  const begin = `我的问题和情况是： ${problem}`
  const thought = (label: string, at: number) => `${SEP}${label}${input(at)}。${conclusion(at)}`
  /** What the person says in this very round counts in it. */
  const own = input(round) && `${SEP}我的补充思考是： ${input(round)}`
  switch (round) {
    case 0:
      return firstRound(root, problem ?? '')
    case 1:
      return all(problem) ? `${begin}  ${input(1)}` : ''
    case 2:
      return all(problem, input(2))
        ? `${begin}  ${input(1)}  ${conclusion(2)} 。我的补充思考是： ${input(2)}`
        : ''
    case 3:
      return all(problem, input(3))
        ? `${begin} ${input(2)} ${conclusion(3)} 。我的补充思考是： ${input(3)}`
        : ''
    case 4:
      return all(problem, input(1), input(2), input(3))
        ? `我的问题和第1轮思考的情况是： ${problem}` +
            thought('第 2 轮Moravel的是：', 1) +
            thought('第 3 轮三量思考的是：', 2) +
            thought('第 4 轮思考链思考的是：', 3) +
            own
        : ''
    case 5:
      return all(problem, ...inputs.slice(0, 4))
        ? `${begin}${SEP}我的方案是： ${output(4)}${own}`
        : ''
    case 6:
      return all(problem, ...inputs.slice(0, 5))
        ? `${begin}${SEP}我的方案是： ${output(4)} ${SEP}我认为方案中的核心内涵是： ${output(5)}${own}`
        : ''
    default:
      return undefined
  }
}

const stepOf = (root: StepRoot, id: string) => findStep(root.children, (one) => idOf(one) === id)

/** The problem with what other steps have found out about it; "" where there are no such. */
function withFindings(root: StepRoot, problem: string): string {
  const [variables, stock] = [stepIds.variables, stepIds.stock].map((id) => stepOf(root, id))
  const card = findStep(root.children, ({ type }) => type === 'onecardgame')
  if (![variables, stock, card].some((one) => historyOf(one).length)) return ''
  const said = (one: FlowStep | undefined) => textsOf(one, 'myInputs')
  return `我的变量是:${said(variables)}。  我的存量是:${said(stock)}。  ${said(card)}。  ${problem}。`
}

function firstRound(root: StepRoot, problem: string): string {
  const known = withFindings(root, problem)
  if (!known) return `${problem}。`
  const found = conclusionsOf(stepOf(root, stepIds.market))
  return known + (found && `市场调研: ${found}。`)
}

/** How a step stands among the rounds of one long thought; undefined for other steps. */
export function roundOf(root: StepRoot, position: Position) {
  const parent = parentOf(root, position)
  if (!stepIds.rounds.includes(idOf(parent))) return undefined
  const [first] = parent.children ?? []
  const isFirst = !placeOf(root, position)
  return {
    /** Nobody has said yet what all the rounds are about. */
    lacksProblem: !historyOf(first).length,
    /** What the first round is asked with counts as said in it. */
    problem: isFirst ? withFindings(root, textsOf(first, 'myInputs')) : '',
  }
}

/**
 * What a thinking step begins with. "" asks the person to describe the problem first; undefined means that
 * nothing is asked: the step's own opening says what to do.
 */
export function openingText(root: StepRoot, position: Position, words: string): string | undefined {
  const parent = parentOf(root, position)
  const rounds = parent.children ?? []
  if (stepIds.rounds.includes(idOf(parent))) return roundText(root, rounds, placeOf(root, position))
  if (idOf(parent) !== stepIds.takeApart) return undefined
  const parts = stepIds.parts.map((id) => findStep(root.children, (step) => idOf(step) === id))
  const place = stepIds.parts.indexOf(idOf(rounds[placeOf(root, position)] ?? {}))
  const [whole, part, together] = parts.map((step) => textsOf(step, 'myInputs'))
  if (place === 0) return words
  if (place === 1) return `${whole} ${part}`.trim()
  if (place !== 2 || !(whole || part || together)) return undefined
  return [whole, part, textsOf(parts[1], 'aiOutputs'), together].join(' ').trim()
}

/** Fills "{{step.records}}"; "" when a step that it names doesn't exist. */
export function fillTemplate(template: string, root: StepRoot): string {
  let isLost = false
  const filled = template.replace(/\{\{(\w+(?:\.\w+)*)\}\}/g, (whole, path: string) => {
    const [name, ...keys] = path.split('.')
    if (!keys.length) return whole
    const step = findStep(root.children, ({ id }) => id === name)
    if (!step) isLost = true
    let value: unknown = step?.records
    for (const key of keys) {
      const isRecord = typeof value === 'object' && value !== null && Object.hasOwn(value, key)
      value = isRecord ? (value as Record<string, unknown>)[key] : undefined
    }
    if (Array.isArray(value)) return joinAndFormat(value.map(String))
    return value === undefined || value === null || typeof value === 'object' ? '' : String(value)
  })
  return isLost ? '' : filled
}

/** Whether all signs of a mark occur in a text, in their order. */
export function containsInOrder(text: string, mark = ''): boolean {
  let at = -1
  return !!mark && !!text && [...mark].every((sign) => (at = text.indexOf(sign, at + 1)) >= 0)
}

const brief = '简明回应，不要超过20字。'

/** How the words of a later turn are put to the assistant of a step. */
export function followUpText({ type, url, cardInfo }: FlowStep, words: string): string {
  if (type === 'onecardgame' && cardInfo?.keywords) {
    return `针对${words}。结合${cardInfo.keywords}。 ${brief}`
  }
  return type === 'onecardgame' || type === 'aihealth' || (type === 'link' && url)
    ? `针对${words}。${brief}`
    : words
}

/** Patterns that take ever longer on long texts, as a foreign conversation may bring along. */
const isSlow = (pattern: string) => pattern.length > 80 || /[)\]}*+?][*+{]/.test(pattern)

/** The answer from where its conclusion begins, which the step tells by a pattern; "" without one. */
export function conclusionOf(answer: string, key = ''): string {
  if (!key || isSlow(key)) return ''
  try {
    const at = answer.search(new RegExp(key))
    return at < 0 ? '' : answer.slice(at)
  } catch {
    return ''
  }
}
