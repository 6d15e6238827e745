/*
 * Guards the link by name between step kinds and scenes; kinds that name no scene pass.
 */
import { expect, it } from 'vitest'
import { stepKinds } from '@/games/steps'
import { sceneOf } from './scenes'

it('every kind of step has the scene that it is played on', () => {
  const lost = Object.entries(stepKinds).filter(([, { scene }]) => scene && !sceneOf(scene))
  expect(lost).toEqual([])
})
