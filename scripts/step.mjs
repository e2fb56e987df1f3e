// Runs one step of checking: what succeeds says so in a line, what fails prints what it found and
// makes the whole run fail.
import { spawn } from 'node:child_process'

export function step(name, ...command) {
  const started = performance.now()
  return new Promise((resolve) => {
    const child = spawn(process.execPath, command, { env: { ...process.env, FORCE_COLOR: '0' } })
    let output = ''
    const keep = (text) => (output += text)
    child.stdout.setEncoding('utf8').on('data', keep)
    child.stderr.setEncoding('utf8').on('data', keep)
    child.on('close', (code) => {
      const seconds = ((performance.now() - started) / 1000).toFixed(1)
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`)
      if (code !== 0) {
        console.log(output)
        process.exitCode = 1
      }
      resolve()
    })
  })
}
