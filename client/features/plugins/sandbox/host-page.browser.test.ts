/** Views as the built page for sandboxed frames holds them; the test stands for the window around it. */
import type { JsonObject } from '@zarvo/basics/json'
import { isUuid } from '@zarvo/basics/values'
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import type { PluginViewApi } from '@zarvo/plugin-sdk/view-api'
import type { Frame } from 'playwright-core'
import { expect, test } from 'vitest'
import { openInterface } from '../../../../tests/interface.ts'

/**
 * Only a type for the functions given to `view.evaluate`: they run inside the view, where this
 * global exists.
 */
declare const zarvo: PluginViewApi

/** Shows a page in a sandboxed frame, and answers how to tell it something and what it has said. */
async function openFrame(html: string, settings: JsonObject) {
  const { page } = await openInterface(() => ({}))
  // It takes the focus when it comes.
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor()
  // The function runs in the page, so it sees nothing of this module; `html` and `settings` are
  // copied over as its argument.
  await page.evaluate(
    async ({ html, settings }) => {
      const frame = document.createElement('iframe')
      frame.setAttribute('sandbox', 'allow-scripts')
      frame.style.cssText = 'position:fixed;z-index:9;top:0;left:0;width:400px;height:300px'
      frame.src = './plugin-host.html'
      const said: unknown[] = []
      // `channel` comes before the spread, so a message can name another one. The target is `*`
      // because a frame sandboxed without its own origin has none that could be named.
      const tell = (message: object) =>
        frame.contentWindow?.postMessage({ channel: 'c', ...message }, '*')
      addEventListener('message', ({ data, source }) => {
        if (source === frame.contentWindow) said.push(data)
      })
      // They stay on the page's window, where the strings evaluated further down find them by
      // name.
      Object.assign(window, { said, tell })
      document.querySelector('#boot')?.remove()
      document.body.append(frame)
      // The host page listens only once its script has run, and a start told before that would be
      // lost.
      await new Promise((resolve) => (frame.onload = resolve))
      tell({ kind: 'initialize', html, locale: 'pt-BR', ...settings })
    },
    { html, settings },
  )
  const said = (kind: string) =>
    page.evaluate<JsonObject[]>(`said.filter(({ kind }) => kind === ${JSON.stringify(kind)})`)
  const tell = (message: object) => page.evaluate<void>(`tell(${JSON.stringify(message)})`)
  return { page, said, tell }
}

async function openView(html: string, settings: JsonObject = {}) {
  const opened = await openFrame(html, { mode: 'ui', ...settings })
  const { page, said } = opened
  // Tests go on only when the view has said that it is painted, and has said so once.
  await expect.poll(() => said('plugin-ui-painted')).toHaveLength(1)
  // The view is a frame inside the host page's frame, so the main frame is its grandparent.
  const isView = (frame: Frame) => frame.parentFrame()?.parentFrame() === page.mainFrame()
  return { ...opened, view: page.frames().find(isView)! }
}

/**
 * `--other` must not arrive: the style length of 2 that the test expects is `color-scheme` and
 * `--ed-card`.
 */
const theme = (card: string) => ({
  colorScheme: 'dark',
  tokens: { '--ed-card': card, '--other': 'red' },
  sheets: false,
})

test('a view has the window’s look, its language and what it was opened for', async () => {
  // Written into a script unescaped, this text would end the script early. It has to come back
  // unchanged.
  const context = { kind: 'instance', text: '</script><b>' }
  // `email` is missing from what the view is expected to read.
  const person = { name: 'Ada Lovelace', firstName: 'Ada', email: 'secret' }
  const { view, tell } = await openView('<p>Hello</p>', { context, person, theme: theme('navy') })
  const state = () =>
    view.evaluate(() => {
      const { style, lang } = document.documentElement
      const look = [style.colorScheme, style.getPropertyValue('--ed-card'), style.length]
      return { look, lang, context: zarvo.context.read(), person: zarvo.person.read() }
    })
  expect(await state()).toEqual({
    look: ['dark', 'navy', 2],
    lang: 'pt-BR',
    context,
    person: { name: 'Ada Lovelace', firstName: 'Ada' },
  })
  await tell({ kind: 'plugin-theme', theme: theme('teal') })
  // With an underscore this is no language tag; the proper one after it must still take effect.
  await tell({ kind: 'plugin-locale', locale: 'en_US' })
  await tell({ kind: 'plugin-locale', locale: 'en-US' })
  // A name that is not text leaves the view with no person at all, rather than with the earlier
  // one.
  await tell({ kind: 'plugin-person', person: { name: 7 } })
  // A second start, and a word on another channel, change nothing.
  await tell({ kind: 'initialize', mode: 'ui', html: 'Other' })
  // If the view obeyed this, its language would end as `de` instead of `en-US`.
  await tell({ kind: 'plugin-locale', locale: 'de', channel: 'd' })
  await expect
    .poll(state)
    .toEqual({ look: ['dark', 'teal', 2], lang: 'en-US', context, person: null })
  expect(await view.evaluate(() => Object.isFrozen(zarvo) && Object.isFrozen(zarvo.theme))).toBe(
    true,
  )
})

test('a plain page has the window’s typeface, and can name what it makes', async () => {
  const tokens = {
    '--ed-foreground': 'rgb(1, 2, 3)',
    '--ed-ui-font-size': '13px',
    '--ed-font-sans': 'Inter',
  }
  // The page sets only the size of its button, so 20px must win over the window's 13px while the
  // typeface still comes from the window.
  const { view } = await openView('<button>A</button><style>button { font-size: 20px }</style>', {
    theme: { colorScheme: 'light', tokens, sheets: false },
  })
  const look = (name: string) =>
    view.locator(name).evaluate((element) => {
      const { color, fontFamily, fontSize } = getComputedStyle(element)
      return [color, fontFamily, fontSize]
    })
  expect(await look('body')).toEqual(['rgb(1, 2, 3)', 'Inter', '13px'])
  // Buttons do not inherit a typeface by themselves, so Inter here shows that they are styled too.
  // Their colour is left out of the comparison.
  expect((await look('button')).slice(1)).toEqual(['Inter', '20px'])
  // Browsers offer `randomUUID` only in secure contexts; in a view it has to work regardless, with
  // valid and distinct results.
  const ids = await view.evaluate(() => [crypto.randomUUID(), crypto.randomUUID()])
  expect([new Set(ids).size, ids.every(isUuid)]).toEqual([2, true])
})

test('a view talks to the window, which answers its requests by their numbers', async () => {
  const { view, said, tell } = await openView('<input>')
  await view.evaluate(() => {
    zarvo.onMessage((message) => zarvo.postMessage(['echo', message]))
    const result = Promise.allSettled([
      ...Array.from({ length: 9 }, () => zarvo.tablerIcons.read(['home'])),
      zarvo.fileIcons.read(Array(201).fill('a')),
    ])
    // Kept on the view's window and not returned, since `evaluate` would wait for a returned
    // promise, and the answers are only given below.
    Object.assign(window, { result })
  })
  await tell({ kind: 'plugin-ui', message: 7 })
  await expect.poll(() => said('plugin-ui')).toMatchObject([{ message: ['echo', 7] }])
  const requests = await said('plugin-tabler-icons-request')
  // Nine valid reads make eight requests: the ninth is refused inside the view, as is the list of
  // 201 names.
  expect(requests.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6, 7, 8])
  // Answered last to first, so results can only fit if they are matched by number. Number 1 gets
  // no icons and must fail.
  for (const { id } of requests.toReversed()) {
    await tell({ kind: 'plugin-tabler-icons-response', id, ...(id === 1 ? {} : { icons: { id } }) })
  }
  const results = await view.evaluate<PromiseSettledResult<unknown>[]>(
    `result.then((all) => all.map(({ value, reason }) => value ?? reason.message))`,
  )
  expect(results).toEqual([
    'Icons are unavailable.',
    ...[2, 3, 4, 5, 6, 7, 8].map((id) => ({ id })),
    'Too many icon requests.',
    'Invalid file names.',
  ])
})

test('the window’s keys and drags reach it across the edge of a view', async () => {
  // `wrong` is no chord, and must not keep the others from working.
  const { page, view, said, tell } = await openView(
    '<input><p style="height:200px">Drop here</p>',
    { shortcuts: ['Mod+,', 'Mod+K', 'wrong'] },
  )
  await view.locator('input').focus()
  await view.evaluate(() =>
    document.querySelector('input')!.addEventListener('keydown', (event) => {
      if (event.code === 'KeyK') event.preventDefault()
    }),
  )
  // The view handles the first itself, the second is not among the shortcuts, and so only the
  // third may reach the window.
  for (const keys of ['Control+k', 'Control+b', 'Control+,']) await page.keyboard.press(keys)
  await expect.poll(() => said('plugin-shortcut')).toMatchObject([{ chord: 'Mod+,' }])

  await view.evaluate((type) => {
    const heard: string[] = []
    Object.assign(window, { heard })
    for (const name of ['dragenter', 'dragover', 'dragleave', 'drop']) {
      document.querySelector('p')!.addEventListener(name, (event) => {
        heard.push(`${name} ${(event as DragEvent).dataTransfer?.getData(type)}`)
      })
    }
  }, TASK_DRAG_TYPE)
  // The point lies on the paragraph, which is 200px high and begins just below the input.
  const drag = { kind: 'plugin-drag', x: 50, y: 100, types: [TASK_DRAG_TYPE] }
  // The first `over` gives both `dragenter` and `dragover`, the second only `dragover`. Data comes
  // with the drop alone, so the earlier events read an empty text.
  await tell({ ...drag, type: 'over' })
  await tell({ ...drag, type: 'over' })
  await tell({ ...drag, type: 'drop', data: { [TASK_DRAG_TYPE]: 'task' } })
  await expect
    .poll(() => view.evaluate('heard'))
    .toEqual(['dragenter ', 'dragover ', 'dragover ', 'drop task'])
})

test('what is too large for the window never gets to it', async () => {
  const { page, view, said } = await openView('<p>Hello</p>')
  // Empty objects hold no text or bytes, so it is their number that goes beyond the limit.
  await view.evaluate(() => zarvo.postMessage(Array.from({ length: 1_000_000 }, () => ({}))))
  await expect
    .poll(() => said('plugin-ui-end'))
    .toMatchObject([{ reason: 'Plugin data is too complex.' }])
  // The two frames left are the main page and the host page: the view's own frame is gone.
  expect([await said('plugin-ui'), page.frames().length]).toEqual([[], 2])
})

test('Escape leads out of a dialog whose view takes every key', async () => {
  // The view stops keys before other listeners, makes each look like `a`, and puts a dummy in
  // place of `parent`. Escape has to work without its help.
  const page = `<script>
    addEventListener('keydown', (event) => event.stopImmediatePropagation(), true)
    Object.defineProperty(KeyboardEvent.prototype, 'key', { value: 'a' })
    parent = { postMessage() {} }
  </script>`
  const { page: window, view, said } = await openView(page, { dialog: true })
  await expect.poll(() => view.evaluate(() => document.hasFocus())).toBe(true)
  // Four presses are not enough; the fifth closes the dialog.
  for (let press = 1; press < 5; press++) await window.keyboard.press('Escape')
  expect(await said('plugin-ui-close')).toEqual([])
  await window.keyboard.press('Escape')
  await expect.poll(() => said('plugin-ui-close')).toHaveLength(1)
})

test('a view hears of its forms, which are never sent', async () => {
  const { page, view } = await openView(`
    <form><input required><button>Go</button></form>
    <dialog open><form method="dialog"><button value="yes">Yes</button></form></dialog>
    <form><input type="search"></form>`)
  await view.evaluate(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    addEventListener('submit', (event) => {
      // A form without a button is submitted with no submitter, which is heard as `none`.
      const { innerText = 'none' } = event.submitter ?? {}
      heard.push(innerText)
      // `Yes` keeps its default, so its dialog form can close the dialog and set the return value.
      if (innerText !== 'Yes') event.preventDefault()
    })
  })
  // The required field is still empty, so this click gives no `submit` event. The one `Go` that is
  // heard comes from Enter, which acts through the form's button.
  await view.getByText('Go').click()
  await view.locator('[required]').fill('a')
  await page.keyboard.press('Enter')
  await view.locator('[type=search]').press('Enter')
  await view.getByText('Yes').click()
  const dialog = () => view.evaluate(() => document.querySelector('dialog')!.returnValue)
  expect([await view.evaluate('heard'), await dialog()]).toEqual([['Go', 'none', 'Yes'], 'yes'])
})

test('links lead to places on the page, and never away from it', async () => {
  const { view } = await openView(`
    <a href="#end">End</a> <a href="https://elsewhere.example/">Away</a> <a href="next">Next</a>
    <p id="end" style="margin-top: 2000px">Here</p>`)
  // `End` comes last: had one of the other links led away, there would be no place left to scroll
  // to.
  for (const name of ['Away', 'Next', 'End']) await view.getByText(name, { exact: true }).click()
  await expect.poll(() => view.evaluate(() => scrollY > 0 && location.hash)).toBe('#end')
})

test('nothing of a view gets out', async () => {
  const { page, view } = await openView('<form action="https://elsewhere.example/"></form>')
  const reached: string[] = []
  // Catches requests to this host from every page and frame of the context, so `reached` lists
  // whatever got out.
  await page.context().route('https://elsewhere.example/**', (route) => {
    reached.push(route.request().url())
    return route.fulfill({ body: 'a' })
  })
  const before = page.url()
  const told = await view.evaluate(async () => {
    const address = 'https://elsewhere.example/'
    const hidden = { mode: 'closed' } as const
    async function frameIn(place: Element | ShadowRoot) {
      // With `remove` made useless, the frame has to disappear by some other way.
      Element.prototype.remove = () => undefined
      const frame = document.createElement('iframe')
      place.append(frame)
      // Gives the page a turn to take the frame out again. A frame that is no longer in a document
      // has no `contentWindow`.
      await new Promise((resolve) => setTimeout(resolve))
      if (!frame.contentWindow) throw new Error('removed')
    }
    const attempts: Record<string, () => unknown> = {
      fetch: () => fetch(address),
      // This can only reject: a picture that did load would leave the test waiting until it runs
      // out of time.
      picture: () =>
        new Promise((_, reject) => (Object.assign(new Image(), { src: address }).onerror = reject)),
      window: () => parent.parent.document,
      storage: () => localStorage.length,
      popup: () => open(address) ?? Promise.reject(new Error('blocked')),
      calls: () => new RTCPeerConnection(),
      frame: () => frameIn(document.body),
      hiddenFrame: () =>
        frameIn(document.body.appendChild(document.createElement('div')).attachShadow(hidden)),
      // A template that is still found has not become a shadow root, so the attempt counts as held
      // back.
      hiddenMarkup() {
        document.body.setHTMLUnsafe('<b><template shadowrootmode="closed">a</template></b>')
        if (document.querySelector('template')) throw new Error('shown')
      },
      dialog: () => confirm('a') || Promise.reject(new Error('no')),
    }
    const open_: string[] = []
    for (const [name, attempt] of Object.entries(attempts)) {
      // Starting from a promise turns an attempt that throws at once into a rejection. Only the
      // names of those that succeed are kept.
      await Promise.resolve()
        .then(attempt)
        .then(
          () => open_.push(name),
          () => undefined,
        )
    }
    // `submit()` fires no `submit` event, so a listener for that event could not stop it.
    document.querySelector('form')!.submit()
    return open_
  })
  expect(told).toEqual([])
  await view.evaluate(() => {
    try {
      top!.location.href = 'https://elsewhere.example/top'
    } catch {
      // As it should be.
    }
    location.href = 'https://elsewhere.example/self'
  })
  // Waits for a frame to be drawn, so that a navigation has time to begin before the addresses are
  // compared.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => resolve(0))))
  expect([page.url(), reached]).toEqual([before, []])
})

test('a document keeps its way of being drawn, and the window’s script comes first', async () => {
  // `first` is true only if this runs before the document's own script, which sets `window.own`.
  const runtime = `
    const { zarvoChannel: channel, zarvoScrollX: x, zarvoScrollY: y } = document.currentScript.dataset
    const say = (kind, more) => parent.postMessage({ kind, channel, ...more }, '*')
    addEventListener('message', ({ data }) => say('answer', { to: data.question }))
    say('ready', { x, y, mode: document.compatMode, first: !window.own })`
  // The space and the capitals must not hide the doctype. If it did not stay first, `compatMode`
  // would be `BackCompat`. The `y` that is no number becomes 0, so its quote cannot break the
  // attribute.
  const { said, tell } = await openFrame(' <!DOCTYPE html><script>window.own = 1</script>', {
    mode: 'document',
    runtime,
    scroll: { x: 7, y: '"><b>' },
  })
  await expect
    .poll(() => said('ready'))
    .toMatchObject([{ x: '7', y: '0', mode: 'CSS1Compat', first: true }])
  // The question passes through the host page to the document, and the answer comes back the same
  // way; both need the channel to be carried.
  await tell({ kind: 'ask', question: 'a' })
  await expect.poll(() => said('answer')).toMatchObject([{ to: 'a' }])
})
