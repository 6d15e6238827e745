/** A day in the Chinese calendar, in words: "庚午", "马", "闰四月", "初七". */
export interface LunarDate {
  gzYear: string
  animal: string
  IMonthCn: string
  IDayCn: string
}

const branches = '子丑寅卯辰巳午未申酉戌亥'
const animals = '鼠牛虎兔龙蛇马羊猴鸡狗猪'

const calendar = new Intl.DateTimeFormat('zh-CN-u-ca-chinese', {
  dateStyle: 'long',
  timeZone: 'UTC',
})

/** Safari gives the day as a number. */
export function dayInWords(day: string): string {
  const number = Number(day)
  if (!number) return day
  if (number === 20) return '二十'
  if (number === 30) return '三十'
  return '初十廿'[Math.floor((number - 1) / 10)]! + '十一二三四五六七八九'[number % 10]!
}

/** The lunar date of the day that `date` shows in local time. */
export function lunarDate(date: Date): LunarDate {
  // Noon of the same day in UTC: no zone and no summer time moves it to a neighbour.
  const noon = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), 12)
  const parts = calendar.formatToParts(noon)
  // The built-in types don't know the parts of this calendar by name.
  const part = (type: string) => parts.find((one) => one.type === type)?.value ?? ''
  const gzYear = part('yearName')
  return {
    gzYear,
    animal: animals[branches.indexOf(gzYear.slice(1))] ?? '',
    IMonthCn: part('month'),
    IDayCn: dayInWords(part('day')),
  }
}
