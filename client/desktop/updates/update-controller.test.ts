/*
 * Runs the update controller against a scripted updater whose events the tests emit by hand, and
 * against a real channel file in a temporary folder. Each test builds its own controllers, but all
 * share that file, so what one writes is what the next controller reads at its start. Expectations
 * look at the controller's state, at the states told to a listener, and at the calls the updater
 * received.
 */
import { EventEmitter } from 'node:events'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../../tests/temporary-folder.ts'
import { UpdateController, type Updater, type UpdateOptions } from './update-controller.ts'

const folder = temporaryFolder()
const channelFile = join(folder, 'updates.json')

/** An updater that does what the test tells it, with the platform's habit of allowing downgrades. */
class ScriptedUpdater extends EventEmitter {
  allowDowngrade = false
  #channel = ''
  get channel() {
    return this.#channel
  }
  /**
   * Turning downgrades on here means that a later false can only come from the controller
   * resetting it after it set the channel.
   */
  set channel(name: string) {
    this.#channel = name
    this.allowDowngrade = true
  }
  /**
   * Resolves without emitting anything, so a check changes the state only through events or a
   * rejection.
   */
  checkForUpdates = vi.fn(async () => null)
  quitAndInstall = vi.fn()
}

/**
 * Start is awaited, so the event handlers are attached before a test emits. Given options come
 * last and replace the defaults.
 */
async function controllerRunning(options: Partial<UpdateOptions> = {}) {
  const updater = new ScriptedUpdater()
  const controller = new UpdateController({
    version: '1.0.0',
    channelFile,
    unavailable: undefined,
    createUpdater: async () => updater as unknown as Updater,
    ...options,
  })
  await controller.start()
  return { controller, updater }
}

test('an update is found, downloaded and installed, and a late failure does not take it back', async () => {
  const { controller, updater } = await controllerRunning()
  const told: string[] = []
  // A state without a percent is told as the bare status: 'checking ' is trimmed to 'checking'.
  controller.onState(({ status, percent = '' }) => told.push(`${status} ${percent}`.trim()))
  expect(() => controller.install()).toThrow('No update is ready to install.')

  updater.emit('checking-for-update')
  updater.emit('update-available', { version: '2.0.0' })
  updater.emit('download-progress', { percent: 41.9 })
  // While a download runs, the check returns the current state without asking the updater.
  await controller.check()
  expect(updater.checkForUpdates).not.toHaveBeenCalled()
  updater.emit('update-downloaded', { version: '2.0.0' })
  // An error in the 'ready' state keeps that status and only adds the failure, hence the second
  // 'ready 100' below; 41.9 was rounded down to 41.
  updater.emit('error', new Error('Late.'))
  expect(told).toEqual(['checking', 'downloading 0', 'downloading 41', 'ready 100', 'ready 100'])
  expect(controller.state()).toMatchObject({
    available: '2.0.0',
    failure: { kind: 'updater', message: 'Late.' },
  })
  controller.install()
  expect(updater.quitAndInstall).toHaveBeenCalledWith(false, true)
})

test('the chosen channel is kept and followed, and never leads back to an older version', async () => {
  // With no file the version decides, and its hyphen means beta.
  rmSync(channelFile, { force: true })
  const { controller, updater } = await controllerRunning({ version: '1.0.0-beta.1' })
  expect([controller.state().channel, updater.channel]).toEqual(['beta', 'beta'])

  await expect(controller.setChannel('nightly')).rejects.toThrow(
    'Choose the stable or beta channel.',
  )
  await controller.setChannel('stable')
  // The stable channel is called 'latest' by the updater.
  expect([updater.channel, updater.allowDowngrade]).toEqual(['latest', false])
  expect(readFileSync(channelFile, 'utf8')).toBe('{"channel":"stable"}\n')
  // The saved choice wins over the beta that this version would suggest.
  expect((await controllerRunning({ version: '2.0.0-beta' })).controller.state().channel).toBe(
    'stable',
  )
  // Half a JSON object cannot be parsed, so the channel falls back to the one that '1.0.0'
  // suggests.
  writeFileSync(channelFile, '{"channel":')
  expect((await controllerRunning()).controller.state().channel).toBe('stable')
})

test('failures become a state: a channel without a release has its own', async () => {
  const { controller, updater } = await controllerRunning()
  // The code, not the message, decides that the failure is 'no-release'.
  const missing = Object.assign(new Error('404'), { code: 'ERR_UPDATER_CHANNEL_FILE_NOT_FOUND' })
  updater.checkForUpdates.mockRejectedValueOnce(missing)
  expect(await controller.check()).toMatchObject({
    status: 'error',
    failure: { kind: 'no-release' },
  })
  // A new check clears the failure of the one before.
  updater.emit('checking-for-update')
  expect(controller.state().failure).toBeUndefined()

  // No updater is created here, so the check returns the state unchanged.
  const unavailable = await controllerRunning({ unavailable: 'platform' })
  expect(await unavailable.controller.check()).toMatchObject({
    status: 'unavailable',
    reason: 'platform',
  })
})
