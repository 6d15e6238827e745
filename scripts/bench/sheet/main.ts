// Sheets without the app around them: what drawing and typing cost by themselves.
import '@/app/theme.css'
import { createApp } from 'vue'
import type { GridKind } from '@/sheets/core/model'
import { loadCellEditor } from '@/sheets/ui/cellEditor'
import { filledSheet } from './filledSheet'
import SheetStand from './SheetStand.vue'

const query = new URLSearchParams(location.search)
const show = query.get('show') ?? 'dan'
/**
 * Neither table nor editor is a kind of sheet, so both take their cells from a dan sheet. Any
 * other value has to be a kind that filledSheet knows.
 */
const kind = show === 'table' || show === 'editor' ? 'dan' : (show as GridKind)
const sheet = filledSheet(kind, Number(query.get('rows') ?? 8), query.has('empty'))
const app = document.querySelector<HTMLElement>('#app')!

/** Resolves when what was changed is on the screen. */
const frame = () =>
  new Promise<void>((done) =>
    requestAnimationFrame(() => {
      // The callback of an animation frame runs before that frame is painted. The message posted
      // from it comes as a later task, so the wait reaches past the drawing work of the frame.
      const { port1, port2 } = new MessageChannel()
      port1.addEventListener('message', () => done())
      port1.start()
      port2.postMessage(0)
    }),
  )

Object.assign(window, { frame })

// Loaded before the clock starts, so that fetching the editor does not count as drawing.
if (show !== 'table') await loadCellEditor()
await frame()
const start = performance.now()
if (show === 'table') {
  const rows = sheet.layers[0]!.rows.map((row) =>
    row.map(({ html }) => `<td>${html}</td>`).join(''),
  )
  app.innerHTML = `<table><tr>${rows.join('</tr><tr>')}</tr></table>`
} else createApp(SheetStand, { sheet, alone: show === 'editor' }).mount(app)
await frame()
// Set last, because the measuring script waits for this value and reads the milliseconds from it.
document.body.dataset.drawn = String(performance.now() - start)
