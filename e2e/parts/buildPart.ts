/*
 * Bundles aiParts.ts in memory, with the project's own Vite settings underneath, and puts the
 * result into a page that is already open. The bundle sets one global, parts, whose mountPart
 * draws the part that is asked for. So the styles go in first, then the script, and the mount call
 * comes last.
 */
import { resolve } from 'node:path'
import { build, mergeConfig } from 'vite'
import type { Page } from 'playwright-core'
import config from '../../vite.config'
import { runScript } from '../stand'

/**
 * Holds the promise and not its result, so that calls that overlap share one build.
 */
let built: Promise<{ code: string; css: string }> | undefined

async function buildParts() {
  // configFile is off because the settings are merged in by hand; Vite would otherwise load them a
  // second time. A browser has no process, so NODE_ENV is written into the code.
  const only = {
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      copyPublicDir: false,
      lib: { entry: resolve(import.meta.dirname, 'aiParts.ts'), formats: ['iife'], name: 'parts' },
      rollupOptions: { output: { inlineDynamicImports: true } },
    },
  } as const
  const answer = await build(mergeConfig(config, only))
  // One entry comes back for each format, here just the iife. Styles carry a source and no code,
  // hence the empty text for them below.
  const [{ output } = { output: [] }] = answer as {
    output: { fileName: string; code?: string; source?: string | Uint8Array }[]
  }[]
  const css = output.filter(({ fileName }) => fileName.endsWith('.css'))
  return {
    code: output.map(({ code }) => code ?? '').join('\n'),
    css: css.map(({ source }) => String(source)).join('\n'),
  }
}

type Part = 'chat' | 'writing' | 'composition' | 'sheets' | 'combination'

/** Shows one part of a document alone, over the page that is open. */
export async function showPart(page: Page, name: Part) {
  const { code, css } = await (built ??= buildParts())
  await page.addStyleTag({ content: css })
  await runScript(page, code)
  await page.evaluate((name) => {
    const { parts } = window as unknown as { parts: { mountPart: (name: string) => void } }
    parts.mountPart(name)
  }, name)
}
