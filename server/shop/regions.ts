import { areaList } from '@vant/area-data'

interface Region {
  id: number
  name: string
}

const byParent = new Map<number, Region[]>()
const names = new Map<number, string>()

// The codes say where a region lies: 440305 is in 440300, which is in 440000.
for (const [list, size] of [
  [areaList.province_list, 0],
  [areaList.city_list, 10_000],
  [areaList.county_list, 100],
] as const) {
  for (const [code, name] of Object.entries(list)) {
    const id = Number(code)
    const parent = size ? id - (id % size) : 0
    names.set(id, name)
    byParent.set(parent, [...(byParent.get(parent) ?? []), { id, name }])
  }
}

/** The regions directly below one; below 0 lie the provinces. */
export const regionsIn = (parent: number): Region[] => byParent.get(parent) ?? []

export const regionNames = (ids: number[]): string[] => ids.map((id) => names.get(id) ?? '')
