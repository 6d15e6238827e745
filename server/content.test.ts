/*
 * Holds the shipped content against itself and against the code that uses it. Articles and modes
 * are read once while the module loads, because `it.each` needs its lists before any test runs; a
 * mode that is no valid JSON therefore stops the whole file. Several tests gather whatever breaks
 * a rule and compare that list with an empty one, so that a failure names all culprits at once.
 * Pages come in two forms, JSON trees searched by `valuesOf` and lines of comma-separated fields
 * read by position.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { pageTable } from '../src/app/pageTable'
import type { CategoryDetail } from '../src/backend/operations'
import { combinationTemplate } from '../src/documents/combinationTemplate'
import { firstGroups } from '../src/documents/contentSheets'
import { allCells, mapCells } from '../src/sheets/core/cells'
import {
  mapSheets,
  readGroups,
  sheetsOf as sheetsIn,
  writeGroups,
} from '../src/sheets/core/contentGroups'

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
  pic?: string
  template: { switch: Record<string, Sheet | string>[] | Record<string, unknown> }
}

const files = (folder: string) => readdirSync(join(dir, folder))
const read = (file: string) => readFileSync(join(dir, file), 'utf8')
const page = (key: number) => {
  // The hyphen is part of the match: without it key 6 would also find the file of page 61.
  const name = files('pages').find((file) => file.startsWith(`${key}-`))
  if (!name) throw new Error(`page ${key} is missing`)
  return read(`pages/${name}`)
}

/** Texts under `key` anywhere in a page's JSON. */
function valuesOf(value: unknown, key: string): unknown[] {
  if (Array.isArray(value)) return value.flatMap((entry) => valuesOf(entry, key))
  if (!value || typeof value !== 'object') return []
  // A match is taken whole and not searched any further. It is wrapped in an array because flatMap
  // unpacks one level: for 'link', {"a":{"link":"/x"},"link":["y"]} gives ['/x', ['y']].
  return Object.entries(value).flatMap(([name, inner]) =>
    name === key ? [inner] : valuesOf(inner, key),
  )
}

/**
 * parseInt stops at the first character that is no digit, so the id is the number a file name
 * begins with.
 */
const articles = new Map(files('articles').map((file) => [parseInt(file), file]))
const modes = files('modes').map((file) => JSON.parse(read(`modes/${file}`)) as Mode)
const mode = new Map(modes.map((entry) => [entry.id, entry]))
/**
 * Strings that stand beside the sheets of a group are dropped, and a mode whose `switch` is no
 * array has no sheets at all.
 */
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
        if (sheet.sheettype === 'lian' || sheet.sheettype === 'write') return []
        // Nine titles mean eight commas in `biaoti`. A missing or empty `row` or `col` ends in
        // undefined or 0 and an unknown kind in false, so each of them becomes a fault.
        const good =
          sheet.sheettype === 'liushui'
            ? sheet.biaoti?.split(',').length === 9
            : sheet.sheettype === 'quanjing' && sheet.row?.length && sheet.col?.length
        return good ? [] : [`${entry.name}: ${JSON.stringify(sheet).slice(0, 80)}`]
      })
    })
    expect(faults).toEqual([])
  })

  it.each(modes.filter(({ type }) => type === 'zuhe').map((entry) => [entry.name, entry] as const))(
    '%s keeps what is written into any of its cells',
    (_, { id, pid, name, type, template }) => {
      const info = { id, pid, name, type, key: '' }
      const mode = { info, extJson: { data: JSON.stringify(template) } } as CategoryDetail
      const pages = combinationTemplate(mode, type).pages
      for (const { entries } of pages) {
        // Each cell gets a text made from its own key, so cells that change places on the way
        // through writing and reading show up as well as lost ones.
        const begun = readGroups(firstGroups(entries, '题', { isEmpty: false, count: 0 }))
        const filled = mapSheets(begun, (sheet) =>
          mapCells(sheet, (cell) =>
            // Of a written page, only its title and its text are shown.
            sheet.kind === 'write' && !/_(biaoti|td11)$/.test(cell.key)
              ? cell
              : { ...cell, html: `写进${cell.key}` },
          ),
        )
        // The detour through JSON leaves only what can be stored: fields that are undefined
        // vanish, and nothing read back can share an object with `filled`.
        const stored = JSON.parse(JSON.stringify(writeGroups(filled))) as unknown[][]
        const texts = (groups: typeof begun) =>
          sheetsIn(groups)
            .flat()
            .flatMap((sheet) => allCells(sheet).map(({ html }) => html))
        // Two empty lists would be equal too, so there must be something to compare.
        expect(texts(filled).length).toBeGreaterThan(5)
        expect(texts(readGroups(stored))).toEqual(texts(filled))
      }
    },
  )

  it('never find the records of another one by their keywords', () => {
    const keywords = modes.map(({ remark }) => remark.split(',')[2] ?? '')
    // Part of a word is enough for a clash: with 'ab' and 'cab' the first is listed. Comparing
    // positions instead of words lets two equal keywords clash, and a missing one counts as a
    // fault.
    const clashes = keywords.filter(
      (word, i) => !word || keywords.some((other, j) => i !== j && other.includes(word)),
    )
    expect(clashes).toEqual([])
  })

  // What the AI writes into each group: rows of themes, columns or a chain.
  it.each([
    [172434, 'grid flow flow chain grid flow flow flow grid'],
    [201722, 'chain grid grid flow grid'],
    [198417, 'grid flow flow'],
    [195410, 'grid flow flow'],
  ])('%i has the sheets its AI steps fill', (id, kinds) => {
    const names: Record<string, string> = { quanjing: 'grid', liushui: 'flow', lian: 'chain' }
    const sheets = sheetsOf(mode.get(id)!)
    // A kind without an entry in `names` becomes an empty piece in the joined text, so it can't
    // pass unnoticed.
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
          // The first and seventh fields are skipped, and `key` hides the page's key from here on.
          // An empty line has no id and isn't a link, so it is a fault: these pages can't end with
          // a line break.
          const [, title, tenant, id, parent, type, , key] = line.split(',')
          if (type === 'article') return !articles.has(Number(key))
          // Games are no ways of thinking: they stand there under their keys.
          if (!Number(id)) return type !== 'link'
          const entry = mode.get(Number(id))
          if (!entry) return true
          // Words by which people look for it may stand before the name.
          const isNamed = title === entry.name || title!.endsWith(`：${entry.name}`)
          // A tool with a page of its own is a link; its records are of the kind that its mode says.
          const kind = type === 'link' ? type : entry.type
          const place = [entry.tenant, String(entry.pid), kind].join()
          return !isNamed || place !== [tenant, parent, type].join()
        }),
    )
    expect(faults).toEqual([])
  })
})

describe('the panels of menus', () => {
  const lines = page(6).split('\n')
  const layouts = JSON.parse(page(1019)) as {
    title: string
    tool: { child: { start: number; end: number }[] }[]
  }[]
  it.each(layouts)('show every tool of $title once', ({ title, tool }) => {
    // The commas around the title keep one that is only part of another from being counted.
    const count = lines.filter(
      (line) => line.startsWith('素养工具,') && line.includes(`,${title},`),
    )
    // Both ends belong to a range: start 3 and end 5 give a length of 3 and the places 3, 4 and 5.
    const places = tool.flatMap(({ child }) =>
      child.flatMap(({ start, end }) =>
        Array.from({ length: end - start + 1 }, (_, at) => start + at),
      ),
    )
    // Places count from 1. With four tools the ranges must give exactly 1, 2, 3, 4; a gap, an
    // overlap or another order fails.
    expect(places).toEqual(count.map((_, at) => at + 1))
  })
})

describe('ways in', () => {
  // The order matters: a test below takes pages 57 and 122 from here as `menus[1]` and `menus[2]`.
  const menus = [17, 57, 122, 107, 102].map((key) => JSON.parse(page(key)) as unknown)
  const links = [6, 31, 61, 1023].flatMap((key) =>
    page(key)
      .split('\n')
      .map((line) => line.split(',')),
  )

  it('lead to pages of the app', () => {
    // shown inside the axis, without a route of the page table
    const known = new Set([
      'pages/index/home',
      'pages/alltool/tools',
      ...pageTable.map((r) => r.path),
    ])
    const paths = [
      ...menus.flatMap((menu) => [...valuesOf(menu, 'link'), ...valuesOf(menu, 'path')]),
      ...links.map((line) => line[9] ?? ''),
    ].filter((path): path is string => Boolean(path))
    expect(paths.length).toBeGreaterThan(20)
    // The page table has neither a leading slash nor a query, so '/pages/index/home?a=1' is looked
    // up as 'pages/index/home'.
    expect(paths.filter((path) => !known.has(path.slice(1).split('?')[0]!))).toEqual([])
  })

  it('lead to ways of thinking and articles that exist', () => {
    const entries = menus.flatMap((menu) => valuesOf(menu, 'modeId'))
    expect(entries.filter((id) => !mode.has(Number(id)))).toEqual([])

    // This searches the text, so it finds an article only where `type` directly follows `key` and
    // the key is a string of digits.
    const axis = JSON.stringify(menus[1]).matchAll(/"key":"(\d+)","type":"article"/g)
    const named = [
      ...modes.map(({ remark }) => remark.split(',')[8]),
      ...menus.flatMap((menu) => valuesOf(menu, 'articleId')),
      ...valuesOf(menus[2], 'id'),
      ...Array.from(axis, ([, id]) => id),
      ...links.filter((line) => line[5] === 'article').map((line) => line[7]),
    ]
    // Each mode adds one entry, even if its remark has no ninth part; that one fails below. The 15
    // on top must come from the menus and links, so a search that finds nothing there is noticed.
    expect(named.length).toBeGreaterThan(modes.length + 15)
    expect(named.filter((id) => !articles.has(Number(id)))).toEqual([])
  })
})

describe('library', () => {
  it('has three readings for each topic, old enough to be drawn', () => {
    const topics =
      '情绪管理 个人成长 时代 人际关系 生活琐事 时间管理 财务管理 职业规划 社会观察 经济压力 创新文化 孩子教育 健康 心理 修行 家庭 创业 创新 卓越 沟通 企业管理 兴趣 青春期'
    const readings = files('articles')
      .map((file) => read(`articles/${file}`))
      .filter((text) => /^categoryId: (100072|1000[78]\d|99388)$/m.test(text))
    // Dates written year first compare correctly as text. A reading without a line for its date or
    // its tags throws here.
    const tags = readings
      .filter((text) => /^dateAdd: (.*)$/m.exec(text)![1]! < '2024-07-09')
      .map((text) => /^tags: (.*)$/m.exec(text)![1]!.split(','))
    expect(
      topics.split(' ').filter((topic) => tags.filter((own) => own.includes(topic)).length < 3),
    ).toEqual([])
  })
})

it('every picture that the content and the app name is there', () => {
  const root = join(import.meta.dirname, '..')
  const under = (folder: string) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.(json|txt|md|html|ts|vue|css)$/.test(file))
      .map((file) => join(root, folder, file))
  // Only paths written out in full are found; one put together while the app runs has no match
  // here.
  const missing = [...under('server/content'), ...under('src')].flatMap((file) =>
    Array.from(readFileSync(file, 'utf8').matchAll(/\/static\/[\w/.-]+\.\w+/g), ([path]) => path)
      .filter((path) => !existsSync(join(root, 'public', path)))
      .map((path) => `${path} in ${file.slice(root.length + 1)}`),
  )
  expect(missing).toEqual([])
})

it("no article of the site takes an id that people's articles may have", () => {
  const ids = files('articles').map((name) => Number.parseInt(name, 10))
  // The highest id is pinned exactly, so a larger one fails. A file name without a number makes
  // the maximum NaN, which fails as well.
  expect(Math.max(...ids)).toBe(4401591)
})
