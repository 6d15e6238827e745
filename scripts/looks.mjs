// Refuses what the app has one way for: numbers in place of the layers of theme.css, panels made past
// ui/Panel, and patterns that keep the app from starting on older phones. How the cells of a sheet lie over
// each other is the sheets' own business.
import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'

const root = resolve(import.meta.dirname, '../src')
const rules = [
  { fault: /z-index:\s*-?\d/, use: 'a layer of app/theme.css', except: /^sheets\/ui\/\w+\.css$/ },
  {
    fault: /<van-(popup|dialog|overlay|action-sheet|popover)|\.showModal\(/,
    use: 'ui/Panel or platform/dialogs',
    except: /^(ui\/Panel|platform\/dialogs\/\w+)\.vue$/,
  },
  {
    fault: /justify-content: safe/,
    use: '.middle-row, or the start is out of reach before Safari 17.6',
  },
  { fault: /\(\?<[=!]/, use: 'no look behind, which Safari reads from 16.4 on' },
]

const faults = readdirSync(root, { recursive: true })
  .filter((name) => /\.(vue|css|ts)$/.test(name))
  .flatMap((name) =>
    readFileSync(join(root, name), 'utf8')
      .split('\n')
      .flatMap((line, at) =>
        rules
          .filter(({ fault, except }) => fault.test(line) && !except?.test(name))
          .map(({ use }) => `${name}:${at + 1} wants ${use}: ${line.trim()}`),
      ),
  )
if (faults.length) {
  console.error(faults.join('\n'))
  process.exit(1)
}
