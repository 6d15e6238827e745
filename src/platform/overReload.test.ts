/*
 * Runs `overReload` inside an effect scope that plays the page, and checks that the kept value
 * stays readable until that scope stops.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { overReload } from './overReload'

vi.mock('idb-keyval')

test('what a page shows is there after a reload, for no other page, and goes with it', () => {
  const page = effectScope()
  page.run(() => overReload<string>('job', 3).keep('画一只猫'))
  // A reload ends no scope.
  expect([overReload('job', 3).read(), overReload('job', 4).read()]).toEqual(['画一只猫', null])
  page.stop()
  expect(overReload('job', 3).read()).toBeNull()
})
