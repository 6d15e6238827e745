// Which prompt stands behind each entry of the sheets' AI lists, by the entry's code.
import { createPrompt } from './createPrompt'
import { readPrompt } from './readPrompt'
import { studyPrompt, type ChainSheet, type StudySheet } from './studyPrompt'
import { thinkPrompt } from './thinkPrompt'

/** Grid sheets: the prompt for a topic. */
export const gridPrompts: Record<number, (topic: string) => string> = {
  301: studyPrompt.generateAIPromptWordFC_guina,
  302: studyPrompt.generateAIPromptWordFC_DayPlan,
  303: studyPrompt.generateAIPromptWordFC_RelationOverview,
  304: studyPrompt.generateAIPromptWordFC_jiegou,
  305: studyPrompt.generateAIPromptWordFC_WeekPlan,
  306: studyPrompt.generateAIPromptWordFC_book,
  307: studyPrompt.generateAIPromptWordFC_MonthPlan,
  308: studyPrompt.generateAIPromptWordFC_renqun,
  309: studyPrompt.generateAIPromptWordFC_PeiodPlan,
  310: studyPrompt.generateAIPromptWordFC_energyLiushui,
  400: studyPrompt.generateAIPromptWordFC_LuodiOutput,
}

/** Chain sheets: the prompt for the sheet's title text. */
export const chainPrompts: Record<number, (sheet: ChainSheet) => string> = {
  10: studyPrompt.generateAIPrompt_lian_resolveProblem,
  11: ({ lianInputData }) => studyPrompt.generateAIPrompt_lian_problemDevelop(lianInputData),
  12: studyPrompt.generateAIPromptWordWenShengLian,
}

interface FlowInputs {
  /** The sheet's title without markup. */
  title: string
  /** What the user typed into the dialog of an entry that has one. */
  text: string
  sheet: StudySheet
}

const fromTitle =
  (build: (title: string) => string) =>
  ({ title }: FlowInputs) =>
    build(title)
const fromText =
  (build: (text: string) => string) =>
  ({ text }: FlowInputs) =>
    build(text)

/** Flow sheets. */
const flowPrompts: Record<number, (inputs: FlowInputs) => string> = {
  1: fromTitle(studyPrompt.generateAIPromptWordLS_profession),
  2: ({ title, sheet }) => studyPrompt.generateAIPromptWordLS_nature(title, sheet),
  3: fromTitle(studyPrompt.generateAIPromptWordFC_renqun),
  4: ({ title, sheet }) => studyPrompt.generateAIPromptWordLS_nature(title, sheet),
  6: fromText((text) => text),
  13: fromTitle(studyPrompt.generateAIPromptWordLSKeLi_zhuti),
  14: ({ title, sheet }) => studyPrompt.generateAIPromptWordLSKeLi_kaiwei(title, sheet),
  101: fromText(createPrompt.generateAIPromptWordLS_imagine),
  102: fromText(createPrompt.generateAIPromptWordLS_filmyizhi),
  103: fromText(createPrompt.generateAIPromptWordLS_filmweizhi),
  104: fromTitle(studyPrompt.generateAIPromptWordLS_ganxing),
  203: fromTitle(readPrompt.generateAIPromptWordLSKeLi_read),
  205: fromTitle(thinkPrompt.generateAIPromptWordLS_QingXuGuiLing),
  206: fromTitle(thinkPrompt.generateAIPromptWordLS_WuShuXing),
  208: fromTitle(thinkPrompt.generateAIPromptWordLS_ZongJieGuiLing),
  209: fromTitle(createPrompt.generateAIPromptWordLS_imagine),
  210: fromTitle(thinkPrompt.generateAIPromptWordLS_SuYangXing),
  211: fromTitle(thinkPrompt.generateAIPromptWordLS_QuanJuErJi),
  212: fromTitle(thinkPrompt.generateAIPromptWordLS_ThirdParty),
  213: fromTitle(thinkPrompt.generateAIPromptWordLS_ThreeAnalysis),
  214: fromTitle(thinkPrompt.generateAIPromptWordLS_TuCao),
  215: fromTitle(thinkPrompt.generateAIPromptWordLS_IHope),
}

/** Flow sheets: the entries that first learn from so many articles of the ruler library. */
const learningPrompts: Record<
  number,
  [articles: number, build: (title: string, learning: string) => string]
> = {
  201: [2, thinkPrompt.generateAIPromptWordLS_sanLiang],
  202: [1, thinkPrompt.generateAIPromptWordLS_doubleViews],
  204: [1, thinkPrompt.generateAIPromptWordLS_suYuanGuiHua],
  207: [1, thinkPrompt.generateAIPromptWordLS_HerButong],
}

/** The prompt of a flow sheet's entry; "" for a code without one, which must order nothing. */
export async function flowPrompt(
  code: number,
  inputs: FlowInputs,
  chouBiaoChi: (topic: string, count: number) => Promise<string>,
): Promise<string> {
  const learning = learningPrompts[code]
  if (!learning) return flowPrompts[code]?.(inputs) ?? ''
  const [articles, build] = learning
  return build(inputs.title, await chouBiaoChi(inputs.title, articles))
}
