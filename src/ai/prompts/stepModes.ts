import { categoryIds, modeIds } from '@/settings/catalogue'

/** Ways of thinking that the AI can run through step by step, and the topologies that tell it more. */
export const stepModes = {
  structure: [modeIds.structure],
  reading: [
    modeIds.knowledge,
    modeIds.bookStructure,
    modeIds.studyTogether,
    modeIds.studyWithLesson,
  ],
  play: [modeIds.stagePlay],
  doubleBrain: [modeIds.eightSteps, modeIds.eightStepsOwn, modeIds.eightStepsShared],
  handOver: categoryIds.handOver,
}
