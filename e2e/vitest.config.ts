/*
 * Runs the walks under e2e in reused workers, with long timeouts and one retry when CI is set.
 */
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['e2e/**/*.walk.ts'],
    globalSetup: 'e2e/prepare.ts',
    isolate: false, // a worker keeps its browser
    testTimeout: 60_000,
    hookTimeout: 60_000,
    maxWorkers: '75%',
    expect: { poll: { timeout: 10_000 } },
    retry: process.env.CI ? 1 : 0,
  },
})
