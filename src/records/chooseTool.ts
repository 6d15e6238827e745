import { shallowReactive } from 'vue'
import type { Tool } from './toolCatalogue'

export interface ToolOptions {
  readonly title?: string
  readonly placeholder?: string
  /** How many of the tools chosen last come first. */
  readonly recent?: number
  /** The page with the tools to choose from, instead of the catalogue. */
  readonly pageKey?: number
  /** An address can be typed instead. */
  readonly takesAddress?: boolean
  /** What is made gets its title here; without one it is named after the tool. */
  readonly takesTopic?: boolean
  /** Kinds that can be chosen beside those that a document can be linked with. */
  readonly kinds?: readonly string[]
  /** Those of them that can stand where it is chosen for. */
  readonly fits?: (tool: Tool) => boolean
  /** What a button says that draws one of them by chance. */
  readonly drawing?: string
  /** The games stand behind the tools. */
  readonly hasGames?: boolean
  /** Makes it: false keeps the panel open with what was typed, after the person was told why. */
  readonly save?: (choice: ToolChoice) => Promise<boolean | void>
}

/** A tool, or an address that was typed. */
export type ToolChoice = (Tool | { readonly address: string }) & { readonly topic?: string }

/** What the panel of tools shows; there is one for the whole app. */
export const toolChoosing = shallowReactive<{
  options?: ToolOptions
  answer: (choice?: ToolChoice) => void
}>({ answer() {} })

/** Lets the person choose a tool to make something with. Undefined when they don't. */
export function chooseTool(options: ToolOptions = {}): Promise<ToolChoice | undefined> {
  toolChoosing.answer()
  return new Promise((resolve) => {
    toolChoosing.options = options
    toolChoosing.answer = (choice) => {
      toolChoosing.options = undefined
      resolve(choice)
    }
  })
}
