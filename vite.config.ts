import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'

const server = `http://127.0.0.1:${process.env.PORT ?? 8080}`

export default defineConfig({
  plugins: [
    vue(),
    // <van-…> tags bring their own code and style with them; no other tag is resolved by name.
    components({ dts: false, dirs: [], resolvers: [VantResolver()] }),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: { target: 'es2022', outDir: 'dist', chunkSizeWarningLimit: 900 },
  // `npm run dev` serves the app's sources; everything else goes to a running `npm start`.
  server: { proxy: { '^/(?!@|src/|node_modules/|pages/|\\?|$).*': { target: server, ws: true } } },
  test: {
    include: ['{src,server,scripts}/**/*.test.ts'],
    environment: 'node',
  },
})
