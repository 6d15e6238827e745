// Types, lint and unit tests side by side; prints what failed.
import { spawn } from 'node:child_process'

const steps = { types: 'npm run -s types', lint: 'npm run -s lint', tests: 'npm run -s unit' }

/**
 * A step that fails still resolves, with its exit code, so one failure neither stops nor hides the
 * other two.
 */
const results = await Promise.all(
  Object.entries(steps).map(
    ([name, command]) =>
      new Promise((done) => {
        const child = spawn(command, { shell: true, env: { ...process.env, FORCE_COLOR: '0' } })
        let output = ''
        child.stdout.on('data', (text) => (output += text))
        child.stderr.on('data', (text) => (output += text))
        // Waits for close and not exit, since by then both output streams have ended and the text
        // is whole.
        child.on('close', (code) => done({ name, code, output }))
      }),
  ),
)
for (const { name, code, output } of results) {
  console.log(`${name}: ${code === 0 ? 'ok' : 'FAILED'}`)
  // The tests show their output even when they pass.
  if (code !== 0 || name === 'tests') console.log(output.trim())
}
// A step ended by a signal has the code null, which counts as failed too.
process.exit(results.some(({ code }) => code !== 0) ? 1 : 0)
