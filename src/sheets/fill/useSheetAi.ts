import { asAnswer, isOk, showRefusal } from '@/backend/answers'
import { readPageText } from '@/backend/pageText'
import { confirmed, toast, whileLoading } from '@/platform/dialogs'
import { store as session } from '@/session/store'
import { draw } from '@/text/draw'
import { extractTextFromHTML, isEditedHtml } from '@/text/html'
import { hasOthersPrivate, maskSheet, textCell } from '../core/cellHtml'
import { findCell, isGrid } from '../core/cells'
import type { Cell, ColumnSheet, Sheet } from '../core/model'
import type { SheetStore } from '../store/sheetStore'
import {
  cellQuestion,
  gridQuestion,
  headsReader,
  paragraphReader,
  relatedHeadsPrompt,
} from './cellAnswer'
import { columnCells, type ColumnText } from './hexagram'
import { isWritten, reachedCells } from './sheetFill'
import { sheetTopic, type DocumentName } from './sheetTopic'
import { useFill, type FillPlace, type FillRequest } from './useFill'

/** Asks before an answer takes the place of anything that stands in these cells. */
export const mayOverwrite = async (cells: readonly Pick<Cell, 'html'>[]) =>
  !cells.some(isWritten) ||
  (await confirmed({
    title: '提示',
    content: '检测到表格中已有内容，开维生成的新内容会覆盖原有内容，是否继续？',
    cancelText: '否',
    confirmText: '是',
  }))

/** They come when the AI is first asked: a document shows without them. */
const loadPrompts = () => import('@/ai/prompts/sheetPrompts')

/** What the AI can do in the sheet of an editor. */
export function useSheetAi(editor: {
  sheet: () => Sheet
  store: () => SheetStore
  about: () => DocumentName & { owner: string }
  /** The document is kept whole. */
  isWhole?: () => boolean
  /** It writes without being asked to. */
  byItself?: boolean
}) {
  const { fill, put } = useFill(editor.byItself)
  const place = (): FillPlace => ({
    store: editor.store(),
    sheet: editor.sheet(),
    owner: editor.about().owner,
  })
  const ask = (request: Omit<FillRequest, keyof FillPlace>) => fill({ ...place(), ...request })

  /** Shows a loading sign while something is fetched; tells when that failed. */
  async function fetched<T>(job: Promise<T>) {
    const answer = await whileLoading(asAnswer(job))
    return isOk(answer) ? answer.data : void showRefusal(answer)
  }

  function findTopic(): string | undefined {
    const found = sheetTopic(editor.sheet(), editor.about(), editor.isWhole?.())
    if ('topic' in found) return found.topic
    void confirmed({ content: found.missing, showCancel: false })
    return undefined
  }

  /** The columns that get names. Those that come by themselves leave the ones that somebody gave. */
  const named = ({ columns }: ColumnSheet) =>
    editor.byItself ? columns.filter(({ head }) => !isWritten(head)) : columns

  /** Names the columns of a flow sheet. */
  function putHeads(names: readonly string[]) {
    const sheet = editor.sheet()
    if (isGrid(sheet)) return
    const heads = named(sheet)
      .slice(0, names.length)
      .map(({ head }) => head.key)
    const texts = new Map(heads.map((key, at) => [key, textCell(names[at]!)]))
    put(place(), texts)
  }

  return {
    /** The topic of the next answer; nothing when the sheet isn't ready for one. */
    async begin(): Promise<string | undefined> {
      const topic = findTopic()
      return topic && (await mayOverwrite(reachedCells(editor.sheet()))) ? topic : undefined
    },

    async fillGrid(code: number, topic: string) {
      const prompts = await fetched(loadPrompts())
      if (prompts) await ask({ prompt: prompts.gridPrompts[code]?.(topic) ?? '', clears: true })
    },

    async fillChain(code: number, topic: string) {
      const prompts = await fetched(loadPrompts())
      const read = prompts?.chainPrompts[code]
      if (prompts) await ask({ prompt: read?.({ lianInputData: topic }) ?? '' })
    },

    /** Fills a flow sheet; `keywordsData` are the words that some entries let people pick. */
    async fillFlow(code: number, topic: string, keywordsData = '') {
      const inputs = { title: topic, text: keywordsData, sheet: { keywordsData } }
      const make = async () => {
        const [{ flowPrompt }, { chouBiaoChi }] = await Promise.all([
          loadPrompts(),
          import('@/ai/promptLibrary'),
        ])
        return flowPrompt(code, inputs, chouBiaoChi)
      }
      const prompt = await fetched(make())
      if (prompt !== undefined) await ask({ prompt })
    },

    /** Lays ready texts into the columns, from this one on. */
    async putColumns(find: Promise<ColumnText[]>, from = 0) {
      const columns = await fetched(find)
      const sheet = editor.sheet()
      if (!columns || isGrid(sheet)) return
      if (!columns.length) return toast('没有找到合适的内容')
      put(place(), columnCells({ ...sheet, columns: sheet.columns.slice(from) }, columns))
    },

    putHeads,

    /** Heads that have nothing to do with the topic, to think around corners. They cost nothing. */
    async putUnrelated() {
      const text = await readPageText(15).catch(() => '')
      const lines = text.split(/\r?\n/).filter((line) => line.trim())
      if (lines.length) putHeads(draw(lines, 9))
      else toast('加载失败')
    },

    /** The topic and the columns before a head, without private words. */
    thoughtsBefore(key: string) {
      const topic = findTopic()
      const sheet = maskSheet(editor.sheet(), '', editor.about().owner)
      if (!topic || isGrid(sheet)) return undefined
      const at = sheet.columns.findIndex(({ head }) => head.key === key)
      const text = (html: string) => (isEditedHtml(html) ? extractTextFromHTML(html) : '')
      const thoughts = sheet.columns
        .slice(0, at)
        .map(({ flow, summary }) => ({ text: text(flow.html), summary: text(summary.html) }))
      return { topic, thoughts }
    },

    /** Asks for one cell of a flow sheet, or for one that sums up a grid. */
    async fillCell(key: string) {
      const { sheet, owner } = place()
      // Everybody reads the answer: it is told from nobody's private words.
      const seen = maskSheet(sheet, '', owner)
      const question = isGrid(seen) ? gridQuestion(seen, key) : cellQuestion(seen, key)
      if (typeof question === 'string') return toast(question)
      const now = findCell(sheet, question.key)?.html ?? ''
      if (hasOthersPrivate(now, session.uid, owner)) return toast('不能修改其他人的内容')
      // In a flow sheet the answer stands behind the text, in a grid it takes its place.
      const start = isGrid(sheet) ? '' : now
      if (isGrid(sheet) && !(await mayOverwrite([{ html: now }]))) return
      await ask({ prompt: question.prompt, read: paragraphReader(question.key, start) })
    },

    /** Nine heads that belong to the topic of a flow sheet. */
    async fillHeads() {
      const sheet = editor.sheet()
      const topic = findTopic()
      if (topic && !isGrid(sheet)) {
        await ask({
          prompt: relatedHeadsPrompt(topic),
          read: headsReader({ columns: named(sheet) }),
        })
      }
    },
  }
}
