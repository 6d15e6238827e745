import { ref, shallowRef, watch } from 'vue'
import { isOk } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { sheetsIn } from '@/documents/sheetContent'
import type { useCombination } from '@/documents/useCombination'
import { isUnwritten, objectiveView } from '@/games/objectiveView'
import { toast } from '@/platform/dialogs'
import { onPageShow } from '@/platform/pages'
import { readRecord } from '@/records/rewrite'
import { isGrid } from '@/sheets/core/cells'
import type { Sheet } from '@/sheets/core/model'
import { reachedCells } from '@/sheets/fill/sheetFill'
import { mayOverwrite, useSheetAi } from '@/sheets/fill/useSheetAi'
import { textToHtml } from '@/text/html'
import { linkOf, milestoneOf, OBJECTIVE, openWay, OWN_VIEW } from './circleWays'
import { summaryOf, unionText } from './unionText'

interface Chain {
  thinkId: Id
  studyText?: () => Promise<string | undefined>
  unites?: Id
}

/** What the circles of a chain lead to, and what comes back into them. */
export function useCircles(
  { opened, state, cells, whole, param }: ReturnType<typeof useCombination>,
  { thinkId, studyText, unites }: Chain,
) {
  const store = () => cells.store.value!
  /** The circle for which somebody is putting their view into words. */
  const typing = shallowRef<Sheet>()
  /** The one that the AI fills; its form is closed by then. */
  let filled = ''
  const ai = useSheetAi({
    sheet: () => store().sheet(filled)!,
    store,
    about: () => param.value!,
  })

  /** What the other chains came to, where this one brings them together. */
  const gathered = ref('')
  if (unites) void unionText(unites, thinkId).then((text) => (gathered.value = text))

  /** What a document about the objective view begins with. */
  async function beginning(): Promise<Record<string, string> | undefined> {
    const own = cells.groups.value[0]?.[0]?.circles?.[0]
    const view = String(own?.rest?.data || summaryOf(own))
    if (gathered.value)
      return {
        thinkIntro: `${gathered.value}\n\n把所有事情放在一起看，我的整体看法是：${view}`,
      }
    const studyCon = await studyText?.()
    return studyCon ? { studyCon } : undefined
  }

  function tapCircle(circle: Sheet) {
    const { isMine } = opened.value!
    if (isMine && milestoneOf(circle) === OWN_VIEW) typing.value = circle
    else void openWay(circle, store(), opened.value!, beginning, unites)
  }

  /** The view is thought through in a document of its own, below what the other chains came to. */
  const openFlow = (circle: Sheet) =>
    openWay(circle, store(), opened.value!, () =>
      Promise.resolve(gathered.value ? { studyCon: textToHtml(gathered.value) } : undefined),
    )

  async function findPoints(data: string) {
    if (await mayOverwrite(reachedCells(store().sheet(filled)!))) await ai.fillGrid(310, data)
  }

  /** The circle keeps the words, and the AI finds what lies behind them. */
  async function saveView(data: string) {
    filled = typing.value!.title.key
    const { ok, msg } = await store().change(filled, (sheet) => ({
      ...sheet,
      rest: { ...sheet.rest, data },
    }))
    // The form closes before the AI asks.
    if (ok) void findPoints(data)
    else toast(msg || '没有存上，请再试一次')
    return ok
  }

  /** What was thought through elsewhere comes back into its circle, once. */
  async function takeViews() {
    if (!cells.store.value || !opened.value?.isMine) return
    const circles = cells.groups.value.flat().flatMap((sheet) => sheet.circles ?? [])
    for (const circle of circles) {
      if (milestoneOf(circle) !== OBJECTIVE || !linkOf(circle) || !isUnwritten(circle)) continue
      const answer = await readRecord(linkOf(circle))
      const now = store().sheet(circle.title.key)
      if (!isOk(answer) || !now || !isGrid(now) || !isUnwritten(now)) continue
      const firsts = sheetsIn(answer.data.info.content).map(([first]) => first)
      for (const [key, change] of objectiveView(now, firsts) ?? []) store().edit(key, change)
    }
  }
  onPageShow(async () => {
    await whole.whole.value?.check()
    await takeViews()
  })
  watch(state, (now) => now === 'shown' && void takeViews())

  return { typing, gathered, tapCircle, openFlow, saveView }
}
