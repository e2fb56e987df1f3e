/**
 * The files that are open in the folder's tab, as last read. Reads and saves of one file can overlap:
 * one clock orders them, so that what was asked for earlier never takes the place of what came later.
 */
import type { ProjectFile } from '@zarvo/contracts/daemon/project-files'
import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'

interface FileRead {
  version: number
  promise: Promise<ProjectFile>
}

export const useSourceFilesStore = defineStore('sourceFiles', () => {
  /** By path; null until a file is read. */
  const opened = shallowReactive(new Map<string, ProjectFile | null>())
  /** Why the last read of a file failed. */
  const errors = shallowReactive(new Map<string, string>())

  let clock = 0
  /** When anything may have changed last. */
  let allChanged = 0
  const versions = new Map<string, number>()
  const loads = new Map<string, number>()
  const changes = new Map<string, number>()
  const reads = new Map<string, FileRead>()

  const lastChange = (path: string) => Math.max(changes.get(path) ?? 0, allChanged)

  /** Begins a read or a save; what began earlier for the file does not count any more. */
  function begin(path: string): number {
    clock += 1
    versions.set(path, clock)
    return clock
  }
  const current = (path: string, version: number) => versions.get(path) === version

  return {
    opened,
    errors,
    begin,
    current,

    /** Shares a read that is under way, unless the file changed after it began. */
    read(path: string, fetch: () => Promise<ProjectFile>): FileRead {
      const running = reads.get(path)
      if (running && current(path, running.version) && running.version > lastChange(path)) {
        return running
      }
      const version = begin(path)
      const read: FileRead = { version, promise: fetch() }
      reads.set(path, read)
      const settled = () => {
        if (reads.get(path) === read) reads.delete(path)
      }
      read.promise.then(settled, settled)
      return read
    },
    /** Publishes what was read or saved; the caller has made sure that it is still current. */
    accept(path: string, file: ProjectFile, version: number): void {
      opened.set(path, file)
      errors.delete(path)
      loads.set(path, version)
    },
    /** Nobody told of a change since the file was read. */
    fresh: (path: string): boolean =>
      Boolean(opened.get(path)) && (loads.get(path) ?? -1) > lastChange(path),
    /** Files changed on disk: those that are meant, or any. */
    changed(affected?: (path: string) => boolean): void {
      clock += 1
      if (!affected) allChanged = clock
      else {
        for (const path of new Set([...opened.keys(), ...reads.keys()])) {
          if (affected(path)) changes.set(path, clock)
        }
      }
    },
    forget(path: string): void {
      for (const known of [versions, loads, changes, opened, errors]) known.delete(path)
    },
    /** Starts empty, for another folder. */
    reset(): void {
      for (const known of [versions, loads, changes, reads, opened, errors]) known.clear()
      clock += 1
      allChanged = clock
    },
  }
})
