/** Each begins the syllables of its letter in the order of Chinese dictionaries. */
const firsts = [...'阿八嚓哒妸发旮哈讥咔垃痳拏噢妑七呥仨他屲夕丫帀']
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ'
const bySyllable = new Intl.Collator('zh-u-co-pinyin')

/** The capital that a sign gives: of its syllable, or itself; nothing for other signs. */
function initialOf(sign: string): string {
  if (/[A-Z]/.test(sign)) return sign
  if (!/\p{Script=Han}/u.test(sign)) return ''
  return letters[firsts.findLastIndex((first) => bySyllable.compare(first, sign) <= 0)] ?? ''
}

/** Short names by which some issuers go, as the first three signs of their title. */
export const baseNameAliases: Record<string, string> = {}

/** What stands for an issuer in the numbers of its certificates. */
export function issuerInitials({ title, tags }: { title: string; tags?: string }): string {
  if (tags) return tags
  const short = [...title.replace('(', '').replace('（', '')].slice(0, 3).join('')
  return [...(baseNameAliases[short] ?? short)].map(initialOf).join('')
}

/** Letter of the kind, issuer, year and application: "CXYZ2024000317". */
export const certNumber = (letter: string, initials: string, year: number, entryId: number) =>
  `${letter}${initials}${year}${String(entryId).padStart(6, '0')}`
