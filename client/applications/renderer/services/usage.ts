/**
 * Who and what reports usage from this window: the build, the device and the person. What leaves the
 * device decides whoever observes the events.
 */
import { Listeners } from '@zarvo/basics/listeners'
import type { AppInfo } from '@zarvo/contracts/daemon/shell'
import { useAccountStore } from '@zarvo/features/account'
import { useUsageStore } from '@zarvo/modules/usage'
import { watch } from 'vue'
import { BUILD_VERSION } from '../build-version.ts'

export interface UsageContext {
  app: Pick<AppInfo, 'version' | 'os' | 'arch'> & {
    build: 'release' | 'development'
    shell: 'desktop' | 'web'
    /** The language that the system or browser prefers, not the interface's. */
    locale: string
  }
  /** The person’s device asks for no reports. */
  disabled: boolean
  person: { id: string; email: string; name: string | null } | null
}

/** Android's browsers name Linux too. */
const SYSTEMS = [
  [/Windows/, 'win32'],
  [/Mac OS X|Macintosh/, 'darwin'],
  [/Android/, 'android'],
  [/Linux/, 'linux'],
] as const

/** What an ordinary browser says in place of the shell. */
export function browserInfo(): AppInfo {
  const { userAgent, doNotTrack, globalPrivacyControl } = navigator as Navigator & {
    doNotTrack?: string | null
    globalPrivacyControl?: boolean
  }
  const meta = document.querySelector<HTMLMetaElement>('meta[name="zarvo-telemetry"]')
  const isOff = doNotTrack === '1' || globalPrivacyControl === true || meta?.content === 'off'
  return {
    version: BUILD_VERSION,
    packaged: true,
    os: SYSTEMS.find(([pattern]) => pattern.test(userAgent))?.[1] ?? 'unknown',
    arch: '',
    telemetry: isOff ? 'off' : 'default',
  }
}

async function readAppInfo(): Promise<AppInfo> {
  if (!window.zarvo) return browserInfo()
  try {
    return await window.zarvo.appInfo()
  } catch {
    // A shell that cannot answer never lets reports out.
    return { ...browserInfo(), packaged: false, telemetry: 'off' }
  }
}

export function createUsageContext() {
  const account = useAccountStore()
  const { observe, record } = useUsageStore()
  const listeners = new Listeners<void>()
  let appInfo: Promise<AppInfo> | undefined

  function person(): UsageContext['person'] {
    if (!account.account) return null
    const { userId: id, email, name } = account.account
    return { id, email, name: name || null }
  }

  watch(
    () => JSON.stringify(person()),
    () => listeners.tell(),
  )

  return {
    async context(): Promise<UsageContext> {
      const { version, packaged, os, arch, telemetry } = await (appInfo ??= readAppInfo())
      return {
        app: {
          version,
          build: packaged ? 'release' : 'development',
          shell: window.zarvo ? 'desktop' : 'web',
          os,
          arch,
          locale: navigator.language,
        },
        disabled: telemetry === 'off',
        person: person(),
      }
    },
    /** Calls back after each change of the person. Answers how to stop. */
    watch: (listener: () => void): (() => void) => listeners.add(listener),
    observe,
    record,
  }
}
