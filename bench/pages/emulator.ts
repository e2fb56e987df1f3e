/** The page with the bare emulator: it reads the same output as a terminal in the window. */
import { WebglAddon } from '@xterm/addon-webgl'
import { Terminal } from '@xterm/xterm'
import '@xterm/xterm/css/xterm.css'
import { buildOutput } from '../window/build-output.ts'

const terminal = new Terminal({ cols: 120, rows: 40, scrollback: 5000 })
terminal.open(document.body)
try {
  terminal.loadAddon(new WebglAddon())
} catch {
  // Without it the window's terminal draws in the same way.
}

/** It is always given more before it has read all: waiting for each piece would mostly measure timers. */
async function read(megabytes: number): Promise<number> {
  const pieces = buildOutput(megabytes).match(/[^]{1,65536}/g) ?? []
  const started = performance.now()
  let reading: Promise<void>[] = []
  for (const piece of pieces) {
    reading.push(new Promise((done) => terminal.write(piece, done)))
    if (reading.length > 32) reading = (await reading[0], reading.slice(1))
  }
  await Promise.all(reading)
  return performance.now() - started
}
Object.assign(window, { read })
