/*
 * Mounts the command center over a hand-made plugin manager whose one plugin can be switched, and
 * follows its search button from hidden to shown, to a failing click, to hidden again.
 */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { type PluginManager, pluginManagerKey } from '../manager/index.ts'
import { CommandCenter } from './index.ts'

it('opens the search for as long as its plugin is on, and says why that failed', async () => {
  let enabled = false
  let changed = () => {}
  const execute = vi.fn(async () => Promise.reject(new Error('Search is stuck.')))
  const commands = [{ id: 'open', title: 'Search', keybinding: 'Mod+K' }]
  const manager = {
    list: () => [{ enabled, manifest: manifestOf({ id: 'zarvo.search' }, { commands }) }],
    unloadablePlugins: () => [],
    subscribe: (listener: () => void) => (changed = listener),
    execute,
  } as unknown as PluginManager
  const wrapper = mount(CommandCenter, { global: { provide: { [pluginManagerKey]: manager } } })
  const turn = async (on: boolean) => {
    // The flag changes before the listener runs, and the DOM is patched a tick later; an earlier
    // look would find the old state.
    enabled = on
    changed()
    await nextTick()
    return wrapper.find('button').exists()
  }

  expect([wrapper.find('button').exists(), await turn(true)]).toEqual([false, true])
  expect(wrapper.text()).toBe('Search ZarvoCtrl+K')
  await wrapper.get('button').trigger('click')
  expect(execute).toHaveBeenCalledWith('zarvo.search', 'open')
  // The click may resolve before the rejection has been passed on, so the event is polled for.
  await vi.waitFor(() => expect(wrapper.emitted('failure')).toEqual([['Search is stuck.']]))
  expect(await turn(false)).toBe(false)
})
