import type { LinkedDocument } from '@/games/linkedDocument'

/** What is written on the ways out of a tense moment. */
export const relaxDocuments = {
  third: {
    field: 'audio',
    title: '心理松弛——第三方',
    keywords: '第三方',
    modeId: 193542,
  },
  flow: {
    field: 'author',
    title: '心理松弛——Moravel',
    keywords: 'Moravel',
    kind: 'liushui',
    modeId: 151706,
    parentId: 106532,
  },
  spiral: {
    field: 'tags',
    title: '心理松弛——螺旋',
    descript: ' ',
    modeId: 183398,
  },
} satisfies Record<string, LinkedDocument>
