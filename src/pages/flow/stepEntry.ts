import { idOf, stepIds } from './stepPrompts'
import type { FlowStep } from './flowSteps'

/** What entering a step does before the person says anything. */
interface Entry {
  /** The list of steps shows, always or when the person chose from it. */
  list: 'always' | 'chosen' | 'never'
  /** Its opening words show. */
  opens: boolean
  /** It begins by itself, else with the next words. */
  runs: boolean
}
const entries = {
  runs: { list: 'always', opens: false, runs: true },
  opensAndRuns: { list: 'always', opens: true, runs: true },
  waits: { list: 'always', opens: true, runs: false },
  round: { list: 'chosen', opens: true, runs: false },
  part: { list: 'never', opens: true, runs: false },
} as const satisfies Record<string, Entry>

export function entryOf(step: FlowStep, parent: { cateId?: unknown }): Entry | undefined {
  const id = idOf(step)
  switch (step.type) {
    case 'aiproduction':
    case 'onecardgame':
    case 'threecardgame':
    case 'aiwordsimagine':
      return entries.runs
    // Whoever is led into a game reads first what for, and how they come back.
    case 'link':
      return step.trigger === 'user' ? entries.waits : entries.opensAndRuns
    case 'game':
    case 'ailiushui':
    case 'aihealth':
    case 'randomStudy':
      if (step.trigger === 'user') return entries.waits
      return id === stepIds.studyThenAsk ? entries.opensAndRuns : entries.runs
    case 'aichat':
      return step.inputTemplate ? entries.waits : entries.opensAndRuns
    case 'aithink':
      if (stepIds.rounds.includes(idOf(parent)) || id === stepIds.firstRound) return entries.round
      if (stepIds.parts.slice(0, 2).includes(id)) return entries.part
      return step.inputTemplate ? entries.waits : entries.runs
    default:
      return undefined
  }
}
