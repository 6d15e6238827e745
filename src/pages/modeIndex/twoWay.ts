/** The check-in of both lines, and the category above it. */
export const twoWay = { modeId: '203217', cateId: '122322' }

const two = (value: number) => String(value).padStart(2, '0')

/** A check-in of both lines, bound to the line it was started from. */
export const twoWayTitle = (line: string, now: Date) =>
  `${line}-双运线打卡${two(now.getMonth() + 1)}.${two(now.getDate())}`
export const twoWayKeywords = (lineId: number) => `思考圈:双运线2-BindAssembly${lineId}`
