/*
 * Runs MiniRecorder on the desktop runtime's windows with a fake clock and a real place file. It
 * checks when the pill shows, how a press differs from a drag, and where the pill opens. Every
 * test starts with a new main window and a recorder that watches it; `pill` finds the other
 * window, and `drag` sends the messages that the pill's page would send.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { BrowserWindow, ipcMain, screen } from '@zarvo/desktop-runtime'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../../tests/temporary-folder.ts'
import { MiniRecorder } from './mini-recorder.ts'

vi.mock('electron', () => import('@zarvo/desktop-runtime'))
// The launch never settles, so no browser starts here.
vi.mock('playwright-core', () => ({
  chromium: { launchPersistentContext: () => new Promise(() => {}) },
}))

const folder = temporaryFolder()
const placeFile = join(folder, 'place.json')
const pageScript = join(folder, 'page.js')
writeFileSync(pageScript, '')

const open = vi.fn()
let main: BrowserWindow
let recorder: MiniRecorder

beforeEach(() => {
  vi.useFakeTimers()
  // The tests share this file, and a place that one of them saved would move the pill in the next.
  rmSync(placeFile, { force: true })
  open.mockClear()
  main = new BrowserWindow({ width: 1000, height: 700 })
  recorder = new MiniRecorder({
    bridgeScript: '',
    pageScript,
    placeFile,
    label: () => 'Recording',
    open,
  })
  recorder.watch(main as never)
})

afterEach(() => {
  // Closed while the clock is still fake, since the recorder's timers belong to that clock.
  recorder.close()
  for (const window of BrowserWindow.getAllWindows()) window.destroy()
  vi.useRealTimers()
})

const pill = () => BrowserWindow.getAllWindows().find((window) => window !== main)

function drag(...path: [phase: string, x: number, y: number][]) {
  const cursor = vi.spyOn(screen, 'getCursorScreenPoint')
  for (const [phase, x, y] of path) {
    cursor.mockReturnValue({ x, y })
    const sender = pill()?.webContents
    if (!sender) throw new Error('There is no pill.')
    const event = { sender, senderFrame: sender.mainFrame }
    void ipcMain.answer(event, { kind: 'send', channel: 'zarvo:mini:drag', args: [phase] })
  }
  cursor.mockRestore()
}

test('the pill shows while a recording runs out of sight', () => {
  recorder.setState(true, 0.5)
  expect(pill()).toBeUndefined()
  main.hide()
  vi.advanceTimersByTime(60)
  // The work area is 1920 by 1080: x is 1920 - 116 = 1804, and y is 0.7 * 1080 - 40 / 2 = 736.
  expect(pill()?.getBounds()).toEqual({ x: 1804, y: 736, width: 116, height: 40 })
  main.show()
  vi.advanceTimersByTime(60)
  // In front the pill is only hidden; the end of the recording destroys it, without a wait.
  expect(pill()?.isVisible()).toBe(false)
  recorder.setState(false, 0)
  expect(pill()).toBeUndefined()
})

test('a press opens the meeting, a drag moves the pill and keeps its place', () => {
  main.hide()
  recorder.setState(true, 0)
  // The cursor strays by hypot(2, 2), about 2.8, which is within the 3 of a click.
  drag(['start', 500, 500], ['move', 502, 502], ['end', 500, 500])
  expect(open).toHaveBeenCalledOnce()

  // From (1804, 736) the end lies 8500 right and 200 up, at (10304, 536); clamping brings x back
  // to 1804.
  drag(['start', 500, 500], ['move', 400, 400], ['end', 9000, 300])
  expect(open).toHaveBeenCalledOnce()
  expect(pill()?.getBounds()).toMatchObject({ x: 1804, y: 536 })
  // The clock has not moved since the drop, so it is closing that writes the waiting place.
  recorder.close()
  expect(JSON.parse(readFileSync(placeFile, 'utf8'))).toEqual({ x: 1804, y: 536, displayId: 0 })
})

test.each([
  ['a place on its display', { x: 10, y: 20, displayId: 0 }, { x: 10, y: 20 }],
  ['a place off its display', { x: -50, y: 5000, displayId: 0 }, { x: 0, y: 1040 }],
  ['a place on a display that is gone', { x: 10, y: 20, displayId: 7 }, { x: 1804, y: 736 }],
  ['no sensible place', { x: '10', y: 20, displayId: 0 }, { x: 1804, y: 736 }],
])('the file may hold %s', (_case, saved, place) => {
  writeFileSync(placeFile, JSON.stringify(saved))
  main.hide()
  recorder.setState(true, 0)
  expect(pill()?.getBounds()).toMatchObject(place)
})
