import { sql, type Db } from '../db.ts'
import { modeData } from './modeData.ts'

/** The way of thinking whose documents are assembly lines. */
const LINE = 202767

interface Mode {
  id: number
  pid: number
  name: string
  type: string
}

/**
 * What an assembly line stores beside its title: "准备=300111; 实践=300153" is two steps with a way of
 * thinking in each. Undefined when one of them is missing.
 */
export function lineOf(db: Db, steps: string, lesson: string) {
  const read = sql<Mode>(db, 'SELECT * FROM category WHERE id = ?')
  const made = steps.split(';').flatMap((step) => {
    const [title = '', modes = ''] = step.split('=')
    if (!modes) return []
    const children = modes.split(',').map((id) => {
      const mode = read.get(Number(id))
      return (
        mode && {
          title: mode.name,
          id: 0,
          moduletype: mode.type,
          modetype: mode.id,
          cateId: mode.pid,
        }
      )
    })
    return [{ title: title.trim(), moduletype: 'project', modetype: 0, children }]
  })
  if (made.some(({ children }) => children.some((child) => !child))) return undefined
  const content = JSON.stringify({ steps: made, display: 'tuopu' })
  const tools = made.length > 0 && {
    modeData: modeData(db, LINE),
    modeDataTuopu: content,
    UsingToolsFlag: true,
  }
  return {
    audio: `tuopu,${LINE},122322,0`,
    content,
    extJson: JSON.stringify({ modeDescriptions: lesson, ...tools }),
  }
}
