import type { GameStep } from '@/records/gameUtils'

/** Steps of games that people play together: their record holds sheets, so they stand here. */
export const sharedSteps: Record<string, GameStep[]> = {
  forward: [
    { title: '一事', type: 'shared', id: 0, groups: '0' },
    { title: '纵横', type: 'crossroads', id: 0 },
    { title: '纳元合一', type: 'shared', id: 0, groups: '1+' },
  ],
  jiegou: [
    { title: '在状态', type: 'quiet', id: 0 },
    { title: '结构合一', type: 'shared', id: 0 },
  ],
}

/** How many circles a group begins with, by its place, whatever the way of thinking says. */
export const firstCircles: Record<string, string> = { evolution: '2', jiegou: '1,3' }

/**
 * How the circles of these games are: "pairs" come two at a time and lead on to documents, "linked" lead on
 * in the first group only, "plain" ones don't.
 */
export const circleWays: Record<string, string> = {
  evolution: 'pairs',
  forward: 'linked',
  jiegou: 'plain',
}
