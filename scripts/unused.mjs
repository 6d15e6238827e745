// What nobody calls is either not connected yet or left over: exported functions and classes, and the
// members of settings and prompts, whose name stands nowhere else in app, server and content.
import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'

const root = join(import.meta.dirname, '..')
const files = ['src', 'server', 'index.html', 'public/sw.js']
  .flatMap((place) => {
    if (place.includes('.')) return [place]
    return readdirSync(join(root, place), { recursive: true }).map((name) => join(place, name))
  })
  .filter(
    (file) => /\.(ts|vue|js|html|json5?|md|txt)$/.test(file) && !/\.(test|fixture)\./.test(file),
  )

const times = new Map()
const texts = new Map()
for (const file of files) {
  const text = readFileSync(join(root, file), 'utf8')
  texts.set(file, text)
  for (const [word] of text.matchAll(/[\w$]+/g)) times.set(word, (times.get(word) ?? 0) + 1)
}

const declared = /^export (?:async )?(?:function\*?|class|const) ([\w$]+)/gm
const member = /^ {2,}(?:async )?([A-Za-z_$][\w$]*)(?::|\()/gm

const faults = []
for (const [file, text] of texts) {
  if (!file.startsWith('src/') || !file.endsWith('.ts')) continue
  const names = [...text.matchAll(declared)]
  if (/^src\/(settings|ai\/prompts)\//.test(file)) names.push(...text.matchAll(member))
  for (const [, name] of names) if (times.get(name) === 1) faults.push(`${file}: ${name}`)
}

if (faults.length) {
  console.error(`Used nowhere; connect or delete them:\n${[...new Set(faults)].join('\n')}`)
  process.exit(1)
}
