/** One line of a price list: what its button says, the price as text, and the goods item. */
export interface FeeLine {
  title: string
  fee: string
  id: string
}

/** Reads a price list, "100积分 3元，3，1402901" a line. Callers count lines, so empty ones stay. */
export function readFeeLines(text: string): FeeLine[] {
  const lines = text.replaceAll('\r\n', '\n').replaceAll(',', '，').split('\n')
  return lines.map((line) => {
    const [title = '', fee = '', id = ''] = line.split('，')
    return { title, fee, id }
  })
}
