import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import type { Plugin, Rolldown } from 'vite'
import { defineConfig } from 'vitest/config'

// Tests speak of days and hours as people in China see them.
if (process.env.VITEST) process.env.TZ = 'Asia/Shanghai'

const inSource = (path: string) => fileURLToPath(new URL(`./src/${path}`, import.meta.url))

const server = `http://127.0.0.1:${process.env.PORT ?? 8080}`

/** Takes the controls' icon font out of their style: it loads when the first icon of it is drawn. */
function iconFont(): Plugin {
  return {
    name: 'icon-font',
    apply: 'build',
    enforce: 'pre',
    transform(style, id) {
      const face =
        /vant\/es\/icon\/index\.css/.test(id) && /src:url\(data:[^,]+,([^)]+)\)[^}]*/.exec(style)
      if (!face) return
      const source = Buffer.from(face[1]!, 'base64')
      const font = this.emitFile({ type: 'asset', name: 'icons.woff2', source })
      return style.replace(face[0], `src:url(__VITE_ASSET__${font}__) format("woff2")`)
    },
  }
}

/** Lists all parts of the build and the app's own pictures; `sw.js` fetches them while there is a network. */
function partList(): Plugin {
  return {
    name: 'part-list',
    apply: 'build',
    generateBundle(_, parts) {
      const pictures = ['image', 'tool'].flatMap((folder) =>
        readdirSync(`public/static/${folder}`).map((name) => `static/${folder}/${name}`),
      )
      const paths = Object.keys(parts).filter((name) => name.startsWith('assets/'))
      const source = JSON.stringify([...paths, ...pictures].map((path) => `/${path}`))
      this.emitFile({ type: 'asset', fileName: 'parts.json', source })
    },
  }
}

/** Names one file for all that the app's start and the home page import. */
function firstPage() {
  const needed = new Set<string>()
  return (id: string, build: Rolldown.ChunkingContext) => {
    const follow = (from: string) => {
      for (const next of build.getModuleInfo(from)?.importedIds ?? []) {
        if (needed.has(next)) continue
        needed.add(next)
        follow(next)
      }
    }
    if (!needed.size) ['app/main.ts', 'pages/index/index.vue'].map(inSource).forEach(follow)
    return needed.has(id) ? 'start' : null
  }
}

export default defineConfig({
  plugins: [
    iconFont(),
    partList(),
    vue(),
    // <van-…> tags bring their own code and style with them; no other tag is resolved by name.
    components({ dts: false, dirs: [], resolvers: [VantResolver()] }),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    target: ['chrome107', 'safari16', 'ios16'], // phones, and the browsers inside other apps, from 2022 on
    outDir: 'dist',
    chunkSizeWarningLimit: 900,
    rolldownOptions: {
      checks: { ineffectiveDynamicImport: false }, // a page may ask late for what others need early
      output: {
        // What the first page needs travels as one file, not as thirty, and so does what most others share.
        codeSplitting: {
          groups: [
            { name: firstPage(), debugName: 'start' },
            { name: 'shared', minShareCount: 12 },
          ],
        },
      },
    },
  },
  // `npm run dev` serves the app's sources; everything else goes to a running `npm start`.
  server: { proxy: { '^/(?!@|src/|node_modules/|pages/|\\?|$).*': { target: server, ws: true } } },
  test: {
    include: ['{src,server,scripts}/**/*.test.ts'],
    environment: 'node',
    isolate: false,
    setupFiles: ['scripts/eachTestFile.ts'],
    // A machine that does much at once is slow, not wrong.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
