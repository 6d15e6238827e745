import type { Page } from 'playwright-core'
import { linkTo, newDocument, newSpiral, newTalk } from '../parts/documents'

/** What an entry of a cell's menu takes away with all that is written there. */
export type Taken = 'cell' | 'row' | 'column' | 'circle'

export interface MenuEdit {
  /** The names of the entry and of those below it. */
  readonly entries: readonly string[]
  readonly takes?: Taken
}

/** All that the torture has to know about a kind of documents. */
export interface DocumentKind {
  readonly name: string
  /** Whose phones write it, when nobody says so: "first,first" are two of one person. */
  readonly phones?: string
  /** Makes a document; gives the address at which other people open it. */
  make(page: Page): Promise<string>
  /** Resolves when the document shows on a page that opens it. */
  shown(page: Page): Promise<unknown>
  /** Surrounds the cells of one sheet. */
  readonly sheet: string
  /** Cells that take text; each has a `data-k` of its own. */
  readonly cells: string
  /** Opens a cell for writing. */
  open(page: Page, key: string): Promise<void>
  /** A cell closes when somebody else was faster there, also in the middle of a word. */
  readonly closes?: boolean
  /** What a long press on a cell or label offers, drawn by chance. */
  readonly edits: readonly MenuEdit[]
  /** Buttons that people tap now and then. */
  readonly buttons: readonly string[]
  /** Leaves the document as people do. */
  leave(page: Page): Promise<void>
  /** The texts of all cells, also of those not on the screen. */
  texts(page: Page): Promise<string[]>
}

const edit = (entries: string, takes?: Taken): MenuEdit => ({ entries: entries.split(' '), takes })

/** Documents whose cells are records of their own: a flow sheet with a table below it. */
export const project: DocumentKind = {
  name: 'project',
  async make(page) {
    await newDocument(page, 300111, '一起想')
    return linkTo(page)
  },
  shown: (page) => page.locator('.flows .cell').first().waitFor(),
  sheet: '.ls-pro, .fc-pro',
  cells: '.flows .cell, .wide.totals .cell, .cells .cell',
  async open(page, key) {
    await page.locator(`[data-k="${key}"]`).first().tap({ timeout: 4000 })
    const editor = page.locator(`[data-k="${key}"].open [contenteditable]`).first()
    await editor.waitFor({ timeout: 4000 })
  },
  edits: [
    edit('增加列'),
    edit('删除列', 'column'),
    edit('前移'),
    edit('后移'),
    edit('增加行 增加1行'),
    edit('删除行 删除当前行', 'row'),
    edit('上移'),
    edit('下移'),
    edit('删除', 'cell'),
    edit('剪切', 'cell'),
  ],
  buttons: ['实时同步'],
  leave: (page) => page.getByRole('button', { name: '返回', exact: true }).tap({ timeout: 3000 }),
  texts: (page) =>
    page
      // Under an open cell lies its last text, which has no name.
      .locator('[data-k]:not([data-k=""])')
      .evaluateAll((cells) => cells.map((cell) => cell.textContent.replace(/\s+/g, ' ').trim())),
}

/** Documents that lie whole in their article's text: one person writes them, on all of their phones. */
export const combination: DocumentKind = {
  ...project,
  name: 'combination',
  phones: 'first,first',
  async make(page) {
    await newDocument(page, 300201, '一起想')
    const { pathname, search } = new URL(page.url())
    return pathname + search
  },
  sheet: '.ls-sht, .fc-sht',
  cells: `${project.cells}, .rings .cell, .circles .cell`,
  edits: [
    ...project.edits.filter(({ entries }) => entries.length === 1),
    edit('增加行'),
    edit('删除行', 'row'),
    edit('插入一环'),
    edit('删除一环', 'column'),
    edit('增加圈'),
    edit('删除圈', 'circle'),
    edit('增加旋瓣'),
    edit('删除旋瓣', 'cell'),
    { entries: ['✖ 删除'], takes: 'cell' },
    { entries: ['✂ 剪切'], takes: 'cell' },
  ],
  buttons: ['思考链', '分层分类', '螺旋线'],
}

/** Documents that friends write together: each text belongs to whoever wrote it. */
export const together: DocumentKind = {
  ...project,
  name: 'together',
  phones: 'first,second,admin',
  make: (page) => newTalk(page, '一起想'),
  sheet: '.coflow',
  cells: '.flows .cell, .wide.totals .cell',
  async open(page, key) {
    await page.locator(`[data-k="${key}"]`).first().tap({ timeout: 4000 })
    const editor = page.locator(`[data-k="${key}"].open [contenteditable]`).first()
    await editor.waitFor({ timeout: 800 }) // those of others stay closed
  },
  closes: true,
  edits: project.edits.slice(0, 4),
  buttons: [],
}

/** A document that stands in a step of a route. */
export const topology: DocumentKind = {
  ...project,
  name: 'topology',
  async make(page) {
    await newDocument(page, 199051, '一起走')
    return linkTo(page)
  },
  buttons: [],
}

/** The talk that lies in a spiral: whoever opens it first makes it. */
export const spiral: DocumentKind = {
  ...project,
  name: 'spiral',
  async make(page) {
    await newSpiral(page, 179706, '一起坚持')
    return linkTo(page)
  },
  async shown(page) {
    await page.getByRole('button', { name: '流水说', exact: true }).tap()
    await project.shown(page)
  },
  buttons: [],
}

/** Decisions above, classifications in layers below. */
export const panorama: DocumentKind = {
  ...combination,
  name: 'panorama',
  async make(page) {
    await newDocument(page, 300211, '一起想')
    const { pathname, search } = new URL(page.url())
    return pathname + search
  },
  sheet: '#sheet-0-0, #sheet-1-0',
  buttons: [],
}

/** One long text in columns. */
export const writing: DocumentKind = {
  ...combination,
  name: 'writing',
  async make(page) {
    await page.goto('/pages/modeIndex/index?modeId=144275&cateId=106532')
    await page.getByRole('button', { name: '流水说', exact: true }).click()
    await page.waitForURL('**/pages/think/sanliang*')
    await page.locator('.san-sht .flows .cell').first().waitFor()
    const { pathname, search } = new URL(page.url())
    return pathname + search
  },
  sheet: '.san-sht',
  buttons: [],
}

/** Words that are typed into fields of their own. */
export const diagram: DocumentKind = {
  ...combination,
  name: 'diagram',
  async make(page) {
    await page.goto('/pages/modeIndex/index?modeId=300214&cateId=122322')
    await page.getByLabel('思考主题').fill('一起想')
    await page.getByRole('button', { name: '流水说', exact: true }).click()
    await page.waitForURL('**/pages/think/hetu*')
    const { pathname, search } = new URL(page.url())
    return pathname + search
  },
  async shown(page) {
    const fields = page.locator('.grid textarea')
    await fields.first().waitFor()
    await fields.evaluateAll((all) => {
      all.forEach((field, at) => ((field as HTMLElement).dataset.k = String(at)))
    })
  },
  sheet: '.grid',
  cells: '.grid textarea',
  open: (page, key) => page.locator(`[data-k="${key}"]`).tap({ timeout: 4000 }),
  edits: [],
  buttons: [],
  texts: (page) =>
    page
      .locator('.grid textarea')
      .evaluateAll((fields) => fields.map((field) => (field as HTMLTextAreaElement).value)),
}

/** The sheet that the players of one game share. */
export const game: DocumentKind = {
  ...project,
  name: 'game',
  async make(page) {
    await page.goto('/pages/game/index?name=evolution')
    await page.getByRole('button', { name: '开始游戏' }).tap()
    await game.shown(page)
    await page.getByRole('button', { name: '游戏菜单' }).tap()
    await page.getByRole('button', { name: '分享' }).tap()
    await page.getByText('分享到微信').tap()
    const link = new URL(await page.getByRole('dialog').getByText(/^http/).innerText())
    await page.keyboard.press('Escape')
    return link.pathname + link.search
  },
  // The phone keeps no copy of a play: without a line it offers another try.
  shown: (page) =>
    page
      .locator('[data-k*="_td1_"]')
      .or(page.getByRole('button', { name: '重试' }))
      .first()
      .waitFor(),
  cells: '[data-k*="_td1_"]',
  buttons: [],
}

export const kinds: Readonly<Record<string, DocumentKind>> = {
  project,
  combination,
  together,
  topology,
  spiral,
  panorama,
  writing,
  diagram,
  game,
}
