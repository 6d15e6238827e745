import { watch } from 'vue'
import { allCells } from '@/sheets/core/cells'
import { extractTextFromHTML } from '@/text/html'
import type { Combination } from '@/documents/useCombination'

interface Look {
  bg: string
  color: string
}

/** How much energy a game found before and after; its document shows that. */
export interface GradeColors {
  start?: Look
  end?: Look
}

/** Which heads take the colour of which grade. */
const headsOf: Record<keyof GradeColors, string[]> = {
  start: ['能量评级', '事项描述'],
  end: ['能大总结', '能量再评'],
}

export function useGradeColors(
  { cells, opened }: Combination,
  colors: () => GradeColors = () => ({}),
) {
  function paint(now: GradeColors) {
    if (!opened.value?.isMine) return
    for (const { key, html, bg } of cells.groups.value.flat().flatMap(allCells)) {
      const text = extractTextFromHTML(html)
      const grade = (['start', 'end'] as const).find((name) => headsOf[name].includes(text))
      const look = grade && now[grade]
      if (look && bg !== look.bg) cells.store.value?.edit(key, { bg: look.bg, color: look.color })
    }
  }
  watch(colors, paint, { immediate: true, deep: true })
}
