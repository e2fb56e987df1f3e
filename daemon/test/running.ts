import { spawnSync } from 'node:child_process'

/** Whether a process still does anything: some stay listed when nobody asks how they ended. */
export function isRunning(pid: number): boolean {
  const { stdout } = spawnSync('ps', ['-o', 'stat=', '-p', String(pid)], { encoding: 'utf8' })
  return /^[^Z]/.test(stdout.trim())
}
