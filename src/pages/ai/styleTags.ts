/** A group of styles, as editors keep them. */
export interface StyleGroup {
  title: string
  child: string[]
}

/** Of this group several may be chosen. */
const SEVERAL = 2

export const chosenTags = (tags: string) =>
  tags
    .split(/[，,]/)
    .map((tag) => tag.trim())
    .filter(Boolean)

const without = (tags: string, gone: readonly string[]) => {
  const kept = tags.split('，').filter((tag) => !gone.includes(tag.trim()))
  return kept.join('，')
}

/** The style text after a tap on a keyword. What was typed stays as it is. */
export function tapTag(tags: string, groups: readonly StyleGroup[], group: number, tag: string) {
  const isChosen = chosenTags(tags).includes(tag)
  if (group === SEVERAL && isChosen) return without(tags, [tag])
  const others = group === SEVERAL ? [] : groups[group]!.child.filter((one) => one !== tag)
  const rest = without(tags, others)
  if (isChosen) return rest
  return `${rest && !rest.endsWith('，') ? `${rest}，` : rest}${tag}，`
}
