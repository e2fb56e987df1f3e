/** Views of plugins in the built interface: where they show, and what they and the window are to each other. */
import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { accessibilityFindings, untilStill } from '@zarvo/ui/gallery/browser'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/**
 * The count makes the opening state visible: the instance opened with state 6 says 'go 7', and a
 * view without state says 'go 1'. Elements are reached by their ids as globals of the page.
 */
const PAGE = `
  <p id="told"></p><button id="go">Go</button><button id="crash">Crash</button><button id="large">Large</button>
  <script>
    const count = (zarvo.context.read()?.state ?? 0) + 1
    zarvo.onMessage((message) => (told.textContent = message))
    go.onclick = () => zarvo.postMessage('go ' + count)
    crash.onclick = () => zarvo.postMessage('crash')
    large.onclick = () => zarvo.postMessage('a'.repeat(70000))
  </script>`

/** Opens its view in a tab, and answers what the view says. */
const SCRIPT = `export default {
  activate(api) {
    api.commands.register('open', () => api.views.open('board'))
    api.commands.register('instance', () => api.views.open('board', { key: 'a', title: 'One', state: 6 }))
    api.views.onMessage('board', (message) => {
      if (message === 'crash') setTimeout(() => { throw new Error('Boom') })
      else api.views.postMessage('board', 'heard ' + message)
    })
  },
}`

/** A plugin with a view. Under a name of the application's own it may have keys, which open the view. */
function withView(id: string, contributes: object = {}, files: object = {}) {
  // Keys are given only to ids that begin with 'zarvo.', so 'acme.flood' gets the same two
  // commands without them, and its test has to open the view in another way.
  const isCore = id.startsWith('zarvo.')
  const commands = [
    { id: 'open', title: 'Open', ...(isCore && { keybinding: 'Mod+Shift+K' }) },
    { id: 'instance', title: 'One', ...(isCore && { keybinding: 'Mod+Shift+L' }) },
  ]
  const board = { id: 'board', title: 'Board', html: 'board.html', theme: 'zarvo' }
  // What is contributed is spread last and replaces whole lists: passing views drops the board,
  // and passing an empty commands list leaves no commands at all.
  const manifest = manifestOf(
    { id, permissions: ['tasks'] },
    { commands, views: [board], ...contributes },
  )
  // Files are merged by name, so a caller can swap 'main.js' or 'board.html'. The board's page
  // stays in the bundle even when the views no longer name it, which is why some tests take it
  // out.
  return {
    bundle: { manifest, files: { 'main.js': SCRIPT, 'board.html': PAGE, ...files } },
    enabled: true,
  }
}

/**
 * Plugins arrive after the window has started, as they would when installed during use. Called
 * without installs it still hands back the running window, for tests that need something from it
 * before they can build their plugin.
 */
async function openWindow(...installs: ReturnType<typeof withView>[]) {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const { page, plugins, announce } = opened
  await mainWindow(page).waitFor()
  // What is drawn before it has gone may be drawn anew.
  await page.locator('#boot').waitFor({ state: 'detached' })
  for (const install of installs) plugins.installs.set(install.bundle.manifest.id, install)
  await announce('plugins')
  return opened
}

/** The document of the view that shows in a place. */
const viewIn = (page: Page, place: string) =>
  page.locator(`${place} .plugin-view > iframe`).contentFrame().locator('iframe').contentFrame()

const tab = (page: Page, name: string) => page.getByRole('tab', { name })

/** Its keys work once the plugin is known. */
async function press(page: Page, keys: string, name: string) {
  // A press before the plugin's keys are registered is lost, so it is repeated until the tab
  // stands there. The count must be exactly 1: repeated presses may not leave a second tab of the
  // same name.
  await expect
    .poll(async () => {
      await page.keyboard.press(keys)
      return tab(page, name).count()
    })
    .toBe(1)
}

test('a view talks to its plugin, and comes back with it until the plugin stops too often', async () => {
  const { page } = await openWindow(withView('zarvo.tasks'))
  await press(page, 'Control+Shift+K', 'Board')
  await press(page, 'Control+Shift+L', 'One')
  // Two tabs are open, Board and One, and each has a panel. The selector leaves out the hidden
  // one, so the view is that of One, which was opened last.
  const front = '[role="tabpanel"]:not([data-hidden])'
  const view = viewIn(page, front)
  // Each round first needs an answer, so it proves that the view came back from the crash before
  // it. Crashes 1 to 3 are followed by a new view without help, and the fourth by the notice with
  // its Restart button.
  for (let crash = 1; crash <= 4; crash++) {
    await view.getByRole('button', { name: 'Go' }).click()
    // Still 7 in every round: the state 6 given at opening is handed to each new document, which
    // counts from it afresh.
    await view.getByText('heard go 7').waitFor()
    // The handle holds this very frame. Waiting on a selector could be satisfied by the frame that
    // replaces it, and the next round might then click in the one about to go.
    const frame = await page.locator(`${front} iframe`).elementHandle()
    await view.getByRole('button', { name: 'Crash' }).click()
    // What is within the frame cannot be asked any more.
    await page.waitForFunction((element) => !element!.isConnected, frame)
  }
  const notice = page.getByRole('tabpanel', { name: 'One' })
  await notice.getByText('Notes stopped unexpectedly.').waitFor()
  await notice.getByRole('button', { name: 'Restart' }).click()
  await view.getByRole('button', { name: 'Go' }).click()
  await view.getByText('heard go 7').waitFor()
})

const TASK = '00000000-0000-4000-8000-00000000000a'

/** A list with one task in it, and a place that takes tasks. */
const TASKS = `
  <p id="task" draggable="true">Water the plants</p>
  <div id="place" style="height: 100px">Drop here</div>
  <script>
    const type = 'application/x-zarvo-task'
    task.ondragstart = ({ dataTransfer }) => {
      const { workId } = zarvo.context.read().state
      const data = { taskId: '${TASK}', workId, title: 'Water the plants', category: 'todo', revision: 1 }
      dataTransfer.setData(type, JSON.stringify(data))
    }
    task.ondragend = () => (task.textContent = 'Back')
    place.ondragover = (event) => event.preventDefault()
    place.ondrop = ({ dataTransfer }) => (place.textContent = 'Got ' + JSON.parse(dataTransfer.getData(type)).title)
  </script>`

// Covers three ends of one gesture: cancelled with Escape, dropped in another plugin view, and
// dropped on the tab bar, where the task opens in a tab of its own.
test('a task is dragged out of a view, into another one and onto the tabs', async () => {
  const { page, content, plugins, announce } = await openWindow()
  const { inboxId: workId } = (await content.bridge.request({ method: 'home' })) as ContentHome
  // The inbox id is written into the script's source, so the window has to be running before the
  // plugin can be made. The list passes it on as state, and the dragged data takes it from there.
  const script = `export default {
    activate(api) {
      const list = { key: 'a', title: 'List', state: { workId: '${workId}' } }
      api.commands.register('open', () => api.views.open('list', list))
      api.commands.register('instance', () => api.views.open('side'))
    },
  }`
  const view = (id: string) => ({ id, title: id, html: `${id}.html` })
  const icon = { path: 'M4 4h16' }
  const contributes = {
    views: ['list', 'side', 'item'].map(view),
    activities: [{ id: 'side', title: 'Side', icon, view: 'side' }],
    viewTypes: [{ id: 'tasks', title: 'Tasks', icon, items: { source: 'tasks', view: 'item' } }],
  }
  const files = { 'main.js': script, 'list.html': TASKS, 'side.html': TASKS, 'item.html': '<p>' }
  const install = withView('zarvo.tasks', contributes, files)
  // The manifest declares list, side and item but no board, so the page that withView adds is
  // removed to keep files and views in step.
  Reflect.deleteProperty(install.bundle.files, 'board.html')
  plugins.installs.set('zarvo.tasks', install)
  await announce('plugins')
  await press(page, 'Control+Shift+K', 'List')
  // Without exact, the name would also match longer ones that contain it, such as those of the
  // sidebar's buttons.
  await page.getByRole('button', { name: 'Side', exact: true }).click()
  const list = viewIn(page, '[role="tabpanel"]')
  const side = viewIn(page, '.activity-sidebar')
  // Takes the middle of the width and 5 pixels below the top edge: a box at x 100, y 200 and 40
  // wide gives 120, 205. The element must be visible, as a hidden one has no box.
  const placeOf = async (locator: Locator) => {
    const { x, y, width } = (await locator.boundingBox())!
    return { x: x + width / 2, y: y + 5 }
  }
  // Presses on the task, moves far enough to begin a drag, and goes to the target before letting
  // go. The drop is a parameter so that the same path can end with a key instead of the mouse.
  async function drag(to: { x: number; y: number }, drop = () => page.mouse.up()) {
    const from = await placeOf(list.locator('#task'))
    await page.mouse.move(from.x, from.y)
    await page.mouse.down()
    await page.mouse.move(from.x + 10, from.y + 10, { steps: 3 })
    // The view says what is carried in its own time, and the hand goes on meanwhile.
    const carried = page.locator('.plugin-carried-task', { hasText: 'Water the plants' })
    // The pointer keeps moving on every try, because the carried task appears only after the view
    // has reported it. Letting go before that would end the gesture with nothing to drop.
    await expect
      .poll(async () => {
        await page.mouse.move(to.x, to.y, { steps: 5 })
        return carried.isVisible()
      })
      .toBe(true)
    await page.mouse.move(to.x + 1, to.y + 1)
    await drop()
    await page.mouse.move(to.x, to.y)
    await page.locator('.plugin-carried-task').waitFor({ state: 'detached' })
  }
  // Escape ends the drag while the button is still held down. The separate release on the next
  // line is needed, or the following drag would start with the button already pressed.
  await drag(await placeOf(side.locator('#place')), () => page.keyboard.press('Escape'))
  await page.mouse.up()
  await drag(await placeOf(side.locator('#place')))
  await side.getByText('Got Water the plants').waitFor()
  // The view that the task came from learns of the end as well: its own dragend handler writes
  // this word, although the drop happened in another document.
  await list.getByText('Back').waitFor()
  await drag(await placeOf(tab(page, 'List')))
  await tab(page, 'Water the plants').waitFor()
})

/** A dock that writes down what it is told, and opens and closes as it is asked. */
const dock = (state: object, text: string) => `
  <p>${text}</p><pre></pre>
  <script>
    const say = (more) => zarvo.dock.set({ height: 36, expanded: false, ...${JSON.stringify(state)}, ...more })
    zarvo.dock.onEvent((event) => {
      document.querySelector('pre').append(event.type + ' ')
      if (event.type === 'expand' || event.type === 'collapse') say({ expanded: event.type === 'expand' })
    })
    say()
  </script>`

/** A section with a menu that is higher than itself. */
const PART = `
  <style>body { margin: 0 }</style>
  <button>Choose</button><div data-editor-menu-popup hidden style="position: fixed; height: 300px">Last choice</div>
  <script>
    const menu = document.querySelector('div')
    menu.remove()
    document.querySelector('button').onclick = () => {
      if (menu.isConnected) return menu.remove()
      menu.hidden = false
      document.body.append(menu)
    }
    zarvo.section.set({ height: 60 })
  </script>`

// Three views of one plugin share a note: two docks side by side and a section. The first part
// follows the events each dock writes down, and the second checks how the section makes room for a
// menu higher than itself.
test('the docks and sections of plugins stand in a note, and one dock at a time is open', async () => {
  const on = 'notes'
  const contributes = {
    views: ['ask', 'record', 'part'].map((id) => ({
      id,
      title: id,
      html: `${id}.html`,
      theme: 'zarvo',
    })),
    noteDocks: [
      { id: 'ask', view: 'ask', on, place: 'fill' },
      { id: 'record', view: 'record', on, place: 'start' },
    ],
    noteSections: [{ id: 'part', view: 'part', on }],
  }
  const card = { title: 'Summary', actions: [{ id: 'redo', title: 'Redo' }] }
  // The shared script listens to 'board', which this manifest doesn't declare, so the name is
  // exchanged for 'ask' in the text. The replacement depends on the exact wording in SCRIPT and
  // would silently do nothing if that changed.
  const files = {
    'main.js': SCRIPT.replace("api.views.onMessage('board'", "api.views.onMessage('ask'"),
    'ask.html': dock({}, 'Ask your agent'),
    'record.html': dock(
      { width: 110, card, actions: [{ id: 'sum', title: 'Summarize' }] },
      'Record',
    ),
    'part.html': PART,
  }
  const { bundle, enabled } = withView('zarvo.agent', contributes, files)
  const { 'board.html': _, ...declared } = bundle.files
  const { page, content } = await openWindow({
    bundle: { ...bundle, files: declared },
    enabled,
  } as never)
  const { inboxId, storeId } = (await content.bridge.request({ method: 'home' })) as ContentHome
  const id = randomUUID()
  const document = contentDocument('Beans')
  save(content.store, [{ type: 'create-page', id, parentId: inboxId, title: 'Garden', document }])
  await page.evaluate<void>(`openLink(${JSON.stringify({ storeId, resourceId: id })})`)

  const tools = page.getByRole('region', { name: 'Note tools' })
  const places = tools.locator('.note-dock-item')
  // Reads what a dock has written down, by its position on the screen and not by its declaration:
  // 0 is 'record', placed at the start, and 1 is 'ask', which fills the rest.
  const told = (place: number) =>
    places
      .nth(place)
      .locator('iframe')
      .contentFrame()
      .locator('iframe')
      .contentFrame()
      .locator('pre')
  await page.locator('.note-sections > [style*="60px"]').waitFor()
  // Each event is written as its type and a space, so the text is an exact log. The card that
  // 'record' sets is reported to the other dock, 'ask'.
  await expect.poll(() => told(1).textContent()).toBe('cards ')
  // By key: the browser may still give the pointer to a frame that has just made room.
  await tools.getByRole('button', { name: 'Summarize' }).press('Enter')
  // The width of 110 comes from the dock's own state, and the height of 36 from the default in
  // dock(). The action is then told to the dock that offered it.
  expect(await places.nth(0).boundingBox()).toMatchObject({ width: 110, height: 36 })
  await expect.poll(() => told(0).textContent()).toBe('action ')

  await page.keyboard.press('Control+j')
  const edge = tools.getByRole('separator', { name: 'Resize panel' })
  // One press of the arrow key brings the panel to 424, and the same number is later found in
  // local storage as text, so the height outlasts the panel.
  await edge.press('ArrowUp')
  expect(await edge.getAttribute('aria-valuenow')).toBe('424')
  expect(await accessibilityFindings(page)).toEqual([])
  // While 'ask' is open the other dock is not shown. Clicking the title, outside the tools, closes
  // it again.
  expect(await places.nth(0).isVisible()).toBe(false)
  await page.getByRole('textbox', { name: 'Note title' }).click()
  await edge.waitFor({ state: 'detached' })
  // The whole log of 'ask' in order, including the first 'cards'. An event too many, or one out of
  // order, fails here as surely as a missing one.
  await expect.poll(() => told(1).textContent()).toBe('cards expand height height collapse ')
  expect(await page.evaluate(() => localStorage.getItem('zarvo.note-dock.height'))).toBe('424')

  const section = page.locator('.note-sections iframe')
  const choice = section.contentFrame().locator('iframe').contentFrame().getByRole('button')
  // Measures the section's frame and the button inside it together. With the menu open the frame
  // covers the whole window, yet the button must stay at the same spot on the screen, or it would
  // jump under the pointer.
  const boxes = async () => [await section.boundingBox(), await choice.boundingBox()]
  const [low, button] = await boxes()
  await choice.click()
  const window = { x: 0, y: 0, ...page.viewportSize()! }
  await expect.poll(boxes).toEqual([window, button])
  // The second click waits until nothing moves, so that it lands on the button and not where the
  // button was.
  await untilStill(page)
  await choice.click()
  await expect.poll(boxes).toEqual([low, button])
})

// Closes the dialog in both ways it can go: the page itself asks for it on Escape, and the plugin
// is removed while its dialog is open.
test('a dialog of a plugin has the window to itself, and gives the focus back', async () => {
  const views = [
    { id: 'board', title: 'Ask', html: 'board.html', theme: 'zarvo', presentation: 'dialog' },
  ]
  const page_ = `<input autofocus><script>addEventListener('keydown', ({ key }) => key === 'Escape' && zarvo.close())</script>`
  const { page, plugins, announce } = await openWindow(
    withView('zarvo.tasks', { views }, { 'board.html': page_ }),
  )
  const dialog = page.getByRole('dialog', { name: 'Ask' })
  const field = page.getByLabel('Desk title')
  // Focus is put on the title field first, so there is a known place to return to. The keys are
  // pressed only while no dialog shows, and the wait for the painted frame ensures that Escape
  // finds a page that listens.
  const open = async () => {
    await field.focus()
    await expect
      .poll(async () => {
        if (!(await dialog.isVisible())) await page.keyboard.press('Control+Shift+K')
        return dialog.isVisible()
      })
      .toBe(true)
    await page.locator('.plugin-dialog iframe[data-painted]').waitFor()
  }
  await open()
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })
  const hasFocus = () => field.evaluate((element) => element === document.activeElement)
  await expect.poll(hasFocus).toBe(true)
  await open()
  plugins.installs.clear()
  await announce('plugins')
  await dialog.waitFor({ state: 'detached' })
})

/** A view that fills itself with one browser tab. */
const BROWSER = `<p>Browser</p><pre></pre><script>
  const ask = (command) => zarvo.browser.request(command).catch(({ message }) => message)
  const tell = (state) => (document.querySelector('pre').textContent = JSON.stringify(state))
  zarvo.browser.onChange(tell)
  const bounds = { x: 10, y: 40, width: 5000, height: 200 }
  ask({ type: 'open', id: 'a', url: 'https://elsewhere.example/' }).then(tell)
  ask({ type: 'layout', id: 'a', bounds })
</script>`

async function openBrowserView(native?: string) {
  const opened = await openWindow()
  const { page, plugins, announce } = opened
  await page
    .context()
    .route('https://elsewhere.example/**', (route) =>
      route.fulfill({ contentType: 'text/html', body: '<h1>Elsewhere</h1>' }),
    )
  if (native) await page.evaluate<void>(native)
  const install = withView('zarvo.browser', {}, { 'board.html': BROWSER })
  // Replaces the tasks permission from withView. Browser requests are refused to a plugin that
  // does not declare this one.
  install.bundle.manifest.permissions = ['browser']
  plugins.installs.set('zarvo.browser', install)
  await announce('plugins')
  await press(page, 'Control+Shift+K', 'Board')
  const frame = page.locator('.plugin-view > iframe')
  await page.locator('.plugin-view > iframe[data-painted]').waitFor()
  return { ...opened, box: (await frame.boundingBox())! }
}

test('a browser tab of a view stands in a frame over it, and steps back for dialogs', async () => {
  const { page, box } = await openBrowserView()
  const tabFrame = page.locator('.plugin-browser-page')
  await tabFrame.contentFrame().getByRole('heading', { name: 'Elsewhere' }).waitFor()
  // The view asks for bounds relative to itself, with a width of 5000. The frame is moved by the
  // view's position and cut at its right edge: a view 800 wide leaves 800 - 10 = 790. The height
  // of 200 fits and stays.
  expect(await tabFrame.boundingBox()).toEqual({
    x: box.x + 10,
    y: box.y + 40,
    width: box.width - 10,
    height: 200,
  })
  await viewIn(page, '[role="tabpanel"]').getByText('"loading":false').waitFor()
  // These keys open a dialog of the window. The tab's frame is hidden meanwhile but not removed,
  // and shows again once the dialog closes.
  await page.keyboard.press('Control+,')
  await tabFrame.waitFor({ state: 'hidden' })
  await page.keyboard.press('Escape')
  await tabFrame.waitFor()
  await tab(page, 'Board').click({ button: 'middle' })
  await tabFrame.waitFor({ state: 'detached' })
})

/** Stands for the shell, which draws native pages over the window. */
const NATIVE = `
  const never = () => () => {}
  const picture = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'
  window.asked = []
  window.zarvoBrowser = {
    create: async (scope, pluginId) => void asked.push(pluginId),
    request: async (scope, command) => (asked.push(command), null),
    dispose: async () => void asked.push('disposed'),
    snapshot: async () => picture,
    onChange: never,
    onPage: never,
  }`

test('a native page steps aside for a menu, with its picture in its place', async () => {
  const { page, box } = await openBrowserView(NATIVE)
  // The list grows in the order of the calls: the plugin's id from create comes first, then the
  // commands, and 'disposed' when the tab is closed. Looking at the last entry tells the present
  // state.
  const asked = () => page.evaluate<unknown[]>('asked')
  const bounds = { x: box.x + 10, y: box.y + 40, width: box.width - 10, height: 200 }
  const shown = { type: 'layout', id: 'a', bounds }
  await expect.poll(async () => (await asked()).at(-1)).toEqual(shown)
  expect((await asked())[0]).toBe('zarvo.browser')

  await tab(page, 'Board').click({ button: 'right' })
  await page.locator('.plugin-browser-still').waitFor()
  // Bounds of null take the native page off the screen while its picture stands in. Closing the
  // menu sends the earlier bounds again, unchanged.
  await expect.poll(async () => (await asked()).at(-1)).toEqual({ ...shown, bounds: null })
  await page.keyboard.press('Escape')
  await page.locator('.plugin-browser-still').waitFor({ state: 'detached' })
  await expect.poll(async () => (await asked()).at(-1)).toEqual(shown)
  await tab(page, 'Board').click({ button: 'middle' })
  await expect.poll(async () => (await asked()).at(-1)).toBe('disposed')
})

// The page posts 999 messages at every tick and never stops. The view is expected to be gone
// altogether, with only the message left in its place.
test('a view that sends without end is ended, and says so', async () => {
  const activities = [{ id: 'side', title: 'Side', icon: { path: 'M4 4h16' }, view: 'board' }]
  const flood = {
    'board.html':
      '<script>setInterval(() => { for (let i = 0; i < 999; i++) zarvo.postMessage(i) })</script>',
  }
  const { page } = await openWindow(withView('acme.flood', { activities }, flood))
  await page.getByRole('button', { name: 'Side', exact: true }).click()
  await page.getByText('Plugin exceeded its message budget.').waitFor()
  expect(await page.locator('.plugin-view').count()).toBe(0)
})

test('the window takes itself back from a dialog that answers nothing', async () => {
  const board = { id: 'board', title: 'Board', html: 'board.html', theme: 'zarvo' }
  const views = [{ ...board, presentation: 'dialog' }]
  // The dialog opens as soon as the plugin is activated, so no command or key is needed to reach
  // it.
  const script = "export default { activate: ({ views }) => views.open('board') }"
  const endless = { 'main.js': script, 'board.html': '<script>for (;;) {}</script>' }
  const { page, plugins } = await openWindow(
    withView('acme.endless', { views, commands: [] }, endless),
  )
  const dialog = page.getByRole('dialog', { name: 'Board' })
  await dialog.getByText('isn’t responding').waitFor()
  // It would open again with the next start.
  for (const key of ['Tab', 'Tab', 'Enter']) await page.keyboard.press(key)
  await dialog.waitFor({ state: 'detached' })
  expect(plugins.installs.get('acme.endless')?.enabled).toBe(false)
})

test('a view is given icons, and what it asks beyond its bounds is refused', async () => {
  const page_ = `<pre></pre><script>
    const told = (asked) => asked.catch(({ message }) => message)
    const long = 'a'.repeat(81)
    Promise.all([
      told(zarvo.tablerIcons.read(['home', 'no-such-icon'])),
      told(zarvo.fileIcons.read(['a.ts', 'b'])),
      told(zarvo.tablerIcons.read([long])),
      told(zarvo.browser.request({ type: 'open', id: 'a', url: 'https://elsewhere.example/' })),
      told(zarvo.agentBrowsers.request({ type: 'list' })),
      told(zarvo.file.read()),
      told(zarvo.webLink.read()),
    ]).then((all) => (document.querySelector('pre').textContent = JSON.stringify(all)))
  </script>`
  const { page } = await openWindow(withView('zarvo.tasks', {}, { 'board.html': page_ }))
  await press(page, 'Control+Shift+K', 'Board')
  const answers = viewIn(page, '[role="tabpanel"]').locator('pre')
  // The element is empty until all seven answers are in, so text in it means that the list is
  // complete and can be parsed.
  await expect.poll(() => answers.textContent()).not.toBe('')
  const drawing = { src: expect.stringMatching('^data:image/svg') }
  // An unknown icon name gives null, and an unknown file type still gets a drawing, marked as not
  // known. A name of 81 letters is refused outright, as are requests for which the plugin has no
  // permission or the view no file or link.
  expect(JSON.parse((await answers.textContent())!)).toEqual([
    { home: { filled: expect.any(Boolean), paths: expect.any(Array) }, 'no-such-icon': null },
    { 'a.ts': { ...drawing, known: true }, b: { ...drawing, known: false } },
    'Invalid icon names.',
    'Plugin does not declare browser access.',
    'Plugin does not declare agent browser access.',
    'No file is available to this view.',
    'No web link is available to this view.',
  ])
})
