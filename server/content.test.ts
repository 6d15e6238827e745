import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'

const dir = join(import.meta.dirname, 'content')

interface Sheet {
  sheettype: string
  type?: string
  biaoti?: string
  row?: string[]
  col?: string[]
}
interface Mode {
  id: number
  pid: number
  tenant: string
  name: string
  type: string
  remark: string
  template: { switch: Record<string, Sheet | string>[] | Record<string, unknown> }
}

const files = (folder: string) => readdirSync(join(dir, folder))
const read = (file: string) => readFileSync(join(dir, file), 'utf8')
const page = (key: number) => {
  const name = files('pages').find((file) => file.startsWith(`${key}-`))
  if (!name) throw new Error(`page ${key} is missing`)
  return read(`pages/${name}`)
}

const modes = files('modes').map((file) => JSON.parse(read(`modes/${file}`)) as Mode)
const mode = new Map(modes.map((entry) => [entry.id, entry]))
const sheetsOf = ({ template }: Mode) =>
  (Array.isArray(template.switch) ? template.switch : []).flatMap((group) =>
    Object.values(group).filter((entry): entry is Sheet => typeof entry === 'object'),
  )

describe('ways of thinking', () => {
  it('open with sheets that can be built', () => {
    const faults = modes.flatMap((entry) => {
      if (!Array.isArray(entry.template.switch)) return []
      const sheets = sheetsOf(entry)
      if (!sheets.length) return [`${entry.name}: no sheets`]
      return sheets.flatMap((sheet) => {
        if (sheet.sheettype === 'lian') return []
        const good =
          sheet.sheettype === 'liushui'
            ? sheet.biaoti?.split(',').length === 9
            : sheet.sheettype === 'quanjing' && sheet.row?.length && sheet.col?.length
        return good ? [] : [`${entry.name}: ${JSON.stringify(sheet).slice(0, 80)}`]
      })
    })
    expect(faults).toEqual([])
  })

  it('never find the records of another one by their keywords', () => {
    const keywords = modes.map(({ remark }) => remark.split(',')[2] ?? '')
    const clashes = keywords.filter(
      (word, i) => !word || keywords.some((other, j) => i !== j && other.includes(word)),
    )
    expect(clashes).toEqual([])
  })

  // What the AI writes into each group: rows of themes, columns or a chain.
  it.each([
    [172434, 'grid flow flow chain grid flow flow flow grid'],
    [201722, 'chain grid grid flow grid'],
    [198417, 'grid flow'],
    [195410, 'grid flow'],
  ])('%i has the sheets its AI steps fill', (id, kinds) => {
    const names: Record<string, string> = { quanjing: 'grid', liushui: 'flow', lian: 'chain' }
    const sheets = sheetsOf(mode.get(id)!)
    expect(sheets.map(({ sheettype }) => names[sheettype]).join(' ')).toBe(kinds)
    for (const sheet of sheets.filter(({ sheettype }) => sheettype === 'quanjing')) {
      // nine themes between the head and the summary row, nine points beside each name
      expect([sheet.row!.length, sheet.col!.length + 1]).toEqual([10, 11])
    }
  })
})

describe('catalogue', () => {
  it('names only ways of thinking that exist, under their parent and tenant', () => {
    const faults = [31, 6].flatMap((key) =>
      page(key)
        .split('\n')
        .filter((line) => {
          const [, title, tenant, id, parent, type] = line.split(',')
          const entry = mode.get(Number(id))
          return (
            !entry ||
            [entry.name, entry.tenant, String(entry.pid), entry.type].join() !==
              [title, tenant, parent, type].join()
          )
        }),
    )
    expect(faults).toEqual([])
  })
})
