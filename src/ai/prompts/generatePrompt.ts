/*
 * Finds the prompt for a document in two stages: its category selects a family of steps, and the
 * current step selects the builder within that family. The builders do the reading of the page,
 * and what they throw, such as for a missing sheet, reaches the caller of generatePrompt as a
 * rejection.
 */
import { createPrompt } from './createPrompt'
import type { PromptPage } from './page'
import { readPrompt } from './readPrompt'
import { stepModes } from './stepModes'
import { stepPrompt, type StepTools } from './stepPrompt'
import { studyPrompt } from './studyPrompt'

interface RouterTools extends StepTools {
  /** Reads a text from local storage, "" when there is none. */
  stored: (key: string) => string
  modes?: typeof stepModes
}

type Steps = Record<string, () => string | Promise<string>>

/** The prompt of a document's current step; "" when the mode or the step has none. */
export function promptRouter({ stored, modes = stepModes, ...tools }: RouterTools) {
  // Made once per router, so its steps share the same random and chouBiaoChi.
  const doubleBrain = stepPrompt(tools)
  // The steps are functions, so just the chosen builder runs. The check for an own key keeps a
  // step named "constructor" from reaching Object.prototype.
  const run = async (page: PromptPage, steps: Steps) =>
    Object.hasOwn(steps, page.stepIdNoGoto) ? steps[page.stepIdNoGoto]!() : ''

  // With tuopuID 7 and a parentCateId of "198665" this reads the key e7. An empty tuopuID or a
  // parent outside handOver gives "".
  function getJiegouData({ tuopuID, parentCateId }: PromptPage): string {
    return tuopuID && modes.handOver.includes(Number(parentCateId)) ? stored(`e${tuopuID}`) : ''
  }

  function shouMode_shuangNao_Prompt(page: PromptPage) {
    // Looked up for whichever step is current, though just the first two builders take it.
    const structure = getJiegouData(page)
    return run(page, {
      'title-0': () => doubleBrain.generateAIPromptWordLS_allStudy(page, structure),
      'title-1': () => doubleBrain.generateAIPromptWordLS_liushui(page, structure),
      'title-2': () => doubleBrain.generateAIPromptWordLS_sanLiang(page),
      'title-3': () => doubleBrain.generateAIPromptWordLS_lian(page),
      'title-4': () => doubleBrain.generateAIPromptWordFC_hongguan(page),
      'title-5': () => doubleBrain.generateAIPromptWordLS_weiguan(page),
      'title-6': () => doubleBrain.generateAIPromptWordLS_jicheng(page),
      'title-8': () => doubleBrain.generateAIPromptWordFC_luodi(page),
    })
  }

  function kaixinReadPrompt(page: PromptPage) {
    // Passed on with its markup; without a study text the prompt is still built, around "".
    const topic = page.extJson?.studyCon ?? ''
    return run(page, {
      'title-0-0': () => readPrompt.generateAIPromptWordFC_guina_read(topic),
      'title-1-0': () => readPrompt.generateAIPromptWordLSKeLi_read(topic),
    })
  }

  const aiJiegouPrompt = (page: PromptPage) =>
    run(page, {
      'title-0': () => studyPrompt.generateAIPrompt_lian_problemDevelop(page.thinkIntro ?? ''),
      'title-1': () => readPrompt.generateAIPromptWordFC_chouGongXing(page),
      'title-2': () => readPrompt.generateAIPromptWordFC_spaceJiegou(page),
    })

  const playPrompt = (page: PromptPage) =>
    run(page, {
      outline: () => createPrompt.generateAIPromptOutline(page),
      script: () => createPrompt.generateAIPromptScript(page),
    })

  async function generatePrompt(page: PromptPage): Promise<string> {
    // The lists hold numbers and includes() doesn't convert, so a category given as text must
    // become a number first. Were a category in several lists, the first test below would win.
    const mode = Number(page.cateId)
    if (modes.structure.includes(mode)) return aiJiegouPrompt(page)
    if (modes.play.includes(mode)) return playPrompt(page)
    if (modes.reading.includes(mode)) return kaixinReadPrompt(page)
    if (modes.doubleBrain.includes(mode)) return shouMode_shuangNao_Prompt(page)
    return ''
  }

  return {
    generatePrompt,
    shouMode_shuangNao_Prompt,
    kaixinReadPrompt,
    aiJiegouPrompt,
    getJiegouData,
  }
}
