/*
 * Checks the HTML filter in a real browser against pairs of input and wanted output. The filter is
 * bundled in memory, put into a blank page as a script, and run over the inputs in one call. The
 * results are compared as a list, so their order has to follow that of the cases.
 */
import { build } from 'vite'
import { expect } from 'vitest'
import { walk } from './walk'

/** The filter as one script, for it needs a real browser's parser. */
async function filterCode(): Promise<string> {
  // write: false returns the bundle instead of a file, and the iife format with its name makes the
  // exports reachable as the global filter.
  const built = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: 'src/ui/cleanHtml.ts', formats: ['iife'], name: 'filter' },
    },
  })
  // Should the build return an empty list, the default gives an empty script, and the walk fails
  // when it looks for filter.
  const [{ output } = { output: [] }] = built as { output: { code?: string }[] }[]
  return output.map(({ code }) => code ?? '').join('\n')
}

/**
 * Each pair holds the input and the exact result, attribute order and spacing included. In
 * "java&#9;script:" the parser decodes a tab, which browsers drop from addresses, so it equals the
 * plain form.
 */
const cases: [string, string][] = [
  [
    '<p style="color: red; text-align: center">红</p>',
    '<p style="color: red; text-align: center">红</p>',
  ],
  ['<b onclick="x()">a</b><script>x()</script>', '<b>a</b>'],
  ['<img src="/a.png" onerror="x()" width="40">', '<img src="/a.png" width="40">'],
  ['<img src="data:image/svg+xml,<svg onload=x()>">', '<img>'],
  ['<img src="data:image/png;base64,AA==">', '<img src="data:image/png;base64,AA==">'],
  ['<a href="javascript:x()">a</a>', '<a target="_blank" rel="noopener noreferrer">a</a>'],
  ['<a href="java&#9;script:x()">a</a>', '<a target="_blank" rel="noopener noreferrer">a</a>'],
  ['<a href="data:text/html,x">a</a>', '<a target="_blank" rel="noopener noreferrer">a</a>'],
  [
    '<a href="https://example.org/?a=1">a</a>',
    '<a href="https://example.org/?a=1" target="_blank" rel="noopener noreferrer">a</a>',
  ],
  ['<p style="position:fixed;top:0;color:red">a</p>', '<p style="color: red;">a</p>'],
  [
    '<p style="background:url(https://example.org/track)">a</p>',
    '<p style="background-color: initial;">a</p>',
  ],
  ['<p class="van-overlay ql-align-center page">a</p>', '<p class="ql-align-center">a</p>'],
  ['<iframe src="//x"></iframe><form><input value="a"></form>', ''],
  ['<svg><style><img src onerror=x()></style></svg>', '<img src="">'],
  [
    '<video src="https://example.org/a.mp4" controls></video>',
    '<video src="https://example.org/a.mp4" controls=""></video>',
  ],
]

walk('foreign HTML keeps its text and loses what acts', async ({ browser }) => {
  const page = await browser.newPage()
  // Every request gets an empty page, so the walk needs no server and nothing in the cases reaches
  // the network.
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await page.goto('http://localhost')
  await page.addScriptTag({ content: await filterCode() })
  // The function runs inside the browser and can't see cases, so the inputs are handed over as an
  // argument.
  const clean = await page.evaluate(
    (dirty) => {
      const { filter } = window as unknown as { filter: { cleanHtml: (html: string) => string } }
      return dirty.map((html) => filter.cleanHtml(html))
    },
    cases.map(([dirty]) => dirty),
  )
  expect(clean).toEqual(cases.map(([, wanted]) => wanted))
})
