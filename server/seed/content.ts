import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Markdown {
  render: (text: string) => string
}

/** The files of a content directory, with every fault found in them. */
export class Content {
  readonly faults: string[] = []
  /** The ids of all articles told so far. */
  readonly articles = new Set<number>()
  constructor(private readonly dir: string) {}

  /** Files named after their id, as "900101-first-steps.md". */
  *files(folder: string): Generator<{ id: number; file: string; text: string }> {
    const seen = new Map<number, string>()
    if (!existsSync(join(this.dir, folder))) return
    for (const name of readdirSync(join(this.dir, folder)).sort()) {
      const file = `${folder}/${name}`
      const id = Number(/^(\d+)[-.]/.exec(name)?.[1])
      const twin = seen.get(id)
      if (!id) this.faults.push(`${file}: the name must begin with a number and "-"`)
      else if (twin) this.faults.push(`${file}: ${twin} has the same id`)
      else yield { id, file, text: readFileSync(join(this.dir, file), 'utf8').replace(/\n$/, '') }
      seen.set(id, file)
    }
  }

  /** A file as it stands; empty when there is none. */
  text(file: string): string {
    const path = join(this.dir, file)
    return existsSync(path) ? readFileSync(path, 'utf8') : ''
  }

  json<T>(file: string, absent: T, text?: string): T {
    if (text === undefined && !existsSync(join(this.dir, file))) return absent
    try {
      return JSON.parse(text ?? readFileSync(join(this.dir, file), 'utf8')) as T
    } catch (error) {
      this.faults.push(`${file}: ${(error as Error).message}`)
      return absent
    }
  }
}
