import type { SheetDefinition } from '@/records/modeTemplate'

/** An entry of the menu that jumps through a document; its id is that of what it leads to. */
export interface MenuStep {
  readonly id: string
  readonly title: string
  readonly subItems?: MenuStep[]
}

/** Chapters with their groups below them. Groups before the first chapter stand alone. */
export function transformArray(
  heads: readonly Pick<SheetDefinition, 'title' | 'title1'>[],
): MenuStep[] {
  const steps: MenuStep[] = []
  let chapter: MenuStep[] | undefined
  for (const [index, { title = '', title1 = '' }] of heads.entries()) {
    const group = { id: `title-${index}`, title }
    if (title1.trim()) {
      chapter = title.trim() ? [group] : []
      steps.push({ id: `title1-${index}`, title: title1, subItems: chapter })
    } else (chapter ?? steps).push(group)
  }
  return steps
}
