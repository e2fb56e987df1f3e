/*
 * Mounts the left and the contextual activity bar with made-up plugins, and checks which items,
 * sidebars and views show after clicks, changed props and calls on the component. `plugin` builds
 * the input, and `draw` plays the parent: it writes the `update:` events back into the props, so
 * that two-way bindings work as they would in use. What `draw` returns reads the state from the
 * rendered elements. Storage is emptied and Pinia made anew before each test, so no choice carries
 * over into the next.
 */
import { useClientPreferencesStore } from '@zarvo/modules/preferences'
import { mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, onTestFinished } from 'vitest'
import { h, nextTick } from 'vue'
import { ContextualActivities, WorkspaceActivities, type PluginWithActivities } from './index.ts'

type Activities = NonNullable<PluginWithActivities['manifest']['contributes']['activities']>
const icon = { path: 'M0 0' }

/**
 * Whatever its activities, the plugin has the one view `month`, whose title turns up again when a
 * tab is opened.
 */
const plugin = (id: string, activities: Activities): PluginWithActivities => ({
  enabled: true,
  manifest: { id, contributes: { views: [{ id: 'month', title: 'Month' }], activities } },
  badges: { inbox: 3 },
})

beforeEach(() => {
  // Emptied before any store is made, so that none can read what an earlier test saved.
  localStorage.clear()
  const pinia = createPinia()
  setActivePinia(pinia)
  // What its stores follow would go on into other tests.
  onTestFinished(() => disposePinia(pinia))
})

function draw(component: object, props: object, slots: object = {}) {
  // The handlers use `wrapper` before it is assigned, which holds only while the component emits
  // none of these events during its mounting.
  const wrapper = mount(component, {
    props: {
      ...props,
      'onUpdate:modelValue': (modelValue: boolean) => wrapper.setProps({ modelValue }),
      'onUpdate:works': (works: boolean) => wrapper.setProps({ works }),
      'onUpdate:sidebar': (sidebar: boolean) => wrapper.setProps({ sidebar }),
    },
    slots: {
      // Names the plugin and the view in its text, so that `texts` can tell which views were
      // mounted.
      view: ({ pluginId, viewId }: Record<string, string>) => h('p', `${pluginId} ${viewId}`),
      ...slots,
    },
    attachTo: document.body,
  }) as VueWrapper
  // It is attached to the body and would otherwise stay in the document during later tests.
  onTestFinished(() => wrapper.unmount())
  // `get` throws when no item has this title, so a click on a missing one fails the test.
  const item = (title: string) => wrapper.get(`.activity-bar-item[title="${title}"]`)
  return {
    wrapper,
    /** The titles of the sidebars that show. */
    shown: () =>
      wrapper
        .findAll('aside')
        .filter((sidebar) => sidebar.isVisible())
        .map((sidebar) => sidebar.attributes('aria-label')),
    titles: () => wrapper.findAll('.activity-bar-item').map((each) => each.attributes('title')),
    // Undefined when no item is pressed, which is how the tests see that everything is closed.
    pressed: () =>
      wrapper.findAll('.activity-bar-item[aria-pressed="true"]')[0]?.attributes('title'),
    click: (title: string) => item(title).trigger('click'),
    props: () => wrapper.props() as Record<'modelValue' | 'works' | 'sidebar', boolean>,
    // Counts hidden sidebars too, unlike `shown`; the difference tells a hidden view from one that
    // was never mounted.
    texts: () => wrapper.findAll('aside p').map((each) => each.text()),
  }
}

describe('the left bar', () => {
  const inbox = { id: 'inbox', title: 'Inbox', icon, view: 'list' }
  // Having a `tab`, it opens that view as a tab besides showing its own in the sidebar.
  const calendar = { id: 'calendar', title: 'Calendar', icon, view: 'days', tab: 'month' }
  const plugins = [plugin('mail', [inbox]), plugin('time', [calendar])]
  const inTwoColumns = { plugins, homeActive: true }

  it('shows an activity, hides it, and mounts its view with the first look at it', async () => {
    const { wrapper, click, shown, texts, pressed } = draw(WorkspaceActivities, inTwoColumns)
    expect([pressed(), texts()]).toEqual(['Desks & Agents', []])
    await click('Inbox')
    expect([shown(), texts(), pressed()]).toEqual([['Inbox'], ['mail list'], 'Inbox'])
    await click('Inbox')
    // The second click hides the sidebar but leaves its view mounted, so the text is still found.
    expect([shown(), texts(), pressed()]).toEqual([[], ['mail list'], undefined])
    // Three clicks open, close and open again. Only the openings ask for the tab, hence two
    // events, each with the plugin, the view and the view's title.
    await click('Calendar')
    await click('Calendar')
    await click('Calendar')
    expect(wrapper.emitted('tab')).toEqual(Array(2).fill(['time', 'month', 'Month']))
  })

  it('goes to Home with Desks, and from there opens and closes their list', async () => {
    const { wrapper, click, pressed, props } = draw(WorkspaceActivities, {
      ...inTwoColumns,
      homeActive: false,
      works: false,
    })
    await click('Desks & Agents')
    // `[[]]` is one `home` event without arguments. The same click opens the list, which was
    // closed.
    expect([wrapper.emitted('home'), props().works]).toEqual([[[]], true])
    await wrapper.setProps({ homeActive: true })
    await click('Desks & Agents')
    // At Home the click closes only the list: `works` turns false while `modelValue` stays true.
    expect([props().works, props().modelValue]).toEqual([false, true])
    expect(pressed()).toBeUndefined()
  })

  it('goes back to Desks when the plugin of its activity is turned off', async () => {
    const { wrapper, click, titles, pressed } = draw(
      WorkspaceActivities,
      { ...inTwoColumns, oneColumn: true },
      { terminals: () => [], servers: () => [] },
    )
    // Terminals and Servers come from the slots given above, and the plugins' activities stand
    // between them.
    expect(titles()).toEqual(['Desks & Agents', 'Terminals', 'Inbox', 'Calendar', 'Servers'])
    await click('Inbox')
    await wrapper.setProps({ plugins: [{ ...plugins[0], enabled: false }, plugins[1]] })
    expect([titles().includes('Inbox'), pressed()]).toEqual([false, 'Desks & Agents'])
    // Asking for an activity of a disabled plugin throws and is not passed over in silence.
    expect(() => (wrapper.vm as never as Opening).openView('mail', 'inbox')).toThrow('unavailable')
  })
})

/**
 * The members that the tests call on the mounted component, whose own type does not show them.
 */
interface Opening {
  available: boolean
  openView(pluginId: string, activityId: string): void
  reveal(id: string): void
  openPanel(id: string): void
}

describe('the contextual bar', () => {
  const activity = { icon, placement: 'contextual' as const }
  // Links shows while the item in front has relations; Day shows while the `month` tab of its own
  // plugin is active.
  const plugins = [
    plugin('links', [
      { ...activity, id: 'links', title: 'Links', view: 'a', follows: 'relations' },
    ]),
    plugin('time', [{ ...activity, id: 'day', title: 'Day', view: 'b', tabs: ['month'] }]),
  ]
  const panels = [{ id: 'inspector', title: 'Inspector', icon: 'inspector' }]

  it('offers what fits the tab and the item in front', async () => {
    const { wrapper, titles } = draw(ContextualActivities, { plugins })
    expect([titles(), (wrapper.vm as never as Opening).available]).toEqual([[], false])
    await wrapper.setProps({ focus: { relations: true } })
    expect(titles()).toEqual(['Links'])
    await wrapper.setProps({ activeTab: { pluginId: 'time', viewId: 'month' }, panels })
    expect(titles()).toEqual(['Links', 'Day', 'Inspector'])
    // The view has the same id but belongs to another plugin, so Day goes away: both ids must
    // match.
    await wrapper.setProps({ activeTab: { pluginId: 'links', viewId: 'month' } })
    expect(titles()).toEqual(['Links', 'Inspector'])
  })

  it('reveals a panel for as long as it is there or until it is hidden', async () => {
    const drawn = draw(
      ContextualActivities,
      { plugins, panels, focus: { relations: true } },
      { panel: ({ id }: { id: string }) => h('p', id) },
    )
    const { wrapper, shown, click, props } = drawn
    const bar = wrapper.vm as never as Opening
    bar.reveal('inspector')
    await nextTick()
    // The panel shows although `sidebar` remains false, so revealing does not count as opening the
    // sidebar.
    expect([shown(), props().sidebar]).toEqual([['Inspector'], false])
    // Taking the panel away ends the reveal, and its return does not bring it back.
    await wrapper.setProps({ panels: [] })
    await wrapper.setProps({ panels })
    expect(shown()).toEqual([])

    bar.reveal('inspector')
    await nextTick()
    await click('Inspector')
    expect(shown()).toEqual([])
    await click('Links')
    // The inspector is hidden by now but still mounted, so its text is found after that of Links.
    expect([shown(), drawn.texts()]).toEqual([['Links'], ['links a', 'inspector']])

    // With the whole bar closed, `reveal` shows nothing, while `openPanel` opens the bar as well.
    await wrapper.setProps({ modelValue: false })
    bar.reveal('inspector')
    await nextTick()
    expect(shown()).toEqual([])
    bar.openPanel('inspector')
    await nextTick()
    expect(shown()).toEqual(['Inspector'])
  })
})

it('saves a width once, when its edge is let go', async () => {
  const { wrapper } = draw(WorkspaceActivities, {}, { terminals: () => [] })
  const edge = wrapper.getComponent({ name: 'ResizeSash' })
  const sidebar = wrapper.get<HTMLElement>('aside').element
  const preferences = useClientPreferencesStore()
  // While the edge is dragged only the drawn width follows; the preference keeps its 232.
  edge.vm.$emit('update:size', 300)
  await nextTick()
  expect([sidebar.style.width, preferences.preferences.sidebarWidth]).toEqual(['300px', 232])
  // Differs by one from the last drawn size, to show that the width given with `commit` is the one
  // saved.
  edge.vm.$emit('commit', 301)
  await nextTick()
  expect([sidebar.style.width, preferences.preferences.sidebarWidth]).toEqual(['301px', 301])
})
