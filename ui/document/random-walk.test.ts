/*
 * Plays random sequences of edits in windows that share a page, and checks what must hold in the
 * end. `steps` draws the sequence as plain data: who does what, with which number. `walk` plays it
 * on three windows, lets them hear of each other until nothing is left to hear, and compares them.
 * The acts take their choices from the number of the step alone, so that a failing sequence can be
 * repeated and made shorter. The last test has one window, and goes back and forth through the
 * pages that it has seen.
 */
import {
  $getRoot,
  $isElementNode,
  $isTextNode,
  DELETE_CHARACTER_COMMAND,
  INSERT_PARAGRAPH_COMMAND,
  KEY_TAB_COMMAND,
  type RangeSelection,
  REDO_COMMAND,
  UNDO_COMMAND,
} from 'lexical'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { $chooseBlock, type BlockKind, BLOCKS } from './blocks.ts'
import { savedPage, SharedWindow } from './shared-windows.ts'

/**
 * The same few walks each time, so that a failure comes from what was changed. `WALK_RUNS=500`
 * takes new and many ones. A walk that failed is taken again with the seed that it names:
 * `WALK_SEED=-1234`.
 */
const { WALK_RUNS, WALK_SEED = WALK_RUNS ? undefined : '1' } = process.env
/**
 * Without the variables this is 15 runs with seed 1. `WALK_RUNS=500` alone leaves the seed
 * undefined, and fast-check then draws a new one.
 */
const walks = { numRuns: Number(WALK_RUNS ?? 15), seed: WALK_SEED ? Number(WALK_SEED) : undefined }

const PAGE = 'One two three.\n\n- a\n- b\n\n| a | b |\n| --- | --- |\n| c | d |\n\nLast line here.'
const WORDS = ['ab', 'x y', 'ção', '👍', '. ', '**b** ', '日本']

/** One of thousands, so that each can be found again. */
const letter = (chance: number) => String.fromCodePoint(0x4e00 + chance)

/**
 * The anchor is on the element itself where there is no text to hold it, as in an empty paragraph.
 */
function $block({ anchor }: RangeSelection) {
  const node = anchor.getNode()
  return $isElementNode(node) ? node : node.getParentOrThrow()
}

const $texts = () => $getRoot().getAllTextNodes()

/** What a person does in a window; `chance` decides how. */
const acts = {
  type: (window, chance) => window.type(WORDS[chance % WORDS.length] ?? ''),
  letter: (window, chance) => window.type(letter(chance)),
  enter: (window) => window.command(INSERT_PARAGRAPH_COMMAND, undefined),
  async erase(window, chance) {
    // One to four characters go: a chance of 7 gives 7 % 4 = 3, and the count runs from 0 to 3.
    for (let count = 0; count <= chance % 4; count += 1) {
      await window.command(DELETE_CHARACTER_COMMAND, true)
    }
  },
  pause: (window) => window.pause(),
  undo: (window) => window.command(UNDO_COMMAND, undefined),
  redo: (window) => window.command(REDO_COMMAND, undefined),
  move(window, chance) {
    window.change(() => {
      const texts = $texts()
      // Without any text on the page the index is NaN and `text` undefined, and the caret goes to
      // the end of the page.
      const text = texts[chance % texts.length]
      // Parted by code points, so that the caret cannot land inside an emoji. In "a👍b" a chance of
      // 64 gives 64 >> 5 = 2 and 2 % 4 = 2: the caret goes behind "a👍", at offset 3.
      const characters = Array.from(text?.getTextContent() ?? '')
      const at = characters.slice(0, (chance >> 5) % (characters.length + 1)).join('').length
      if (text) text.select(at, at)
      else $getRoot().selectEnd()
    })
  },
  bold(window) {
    window.select((selection) => {
      const { anchor, focus } = selection
      const text = anchor.getNode()
      // The start of the word before the caret. Searching from two before it passes over a space
      // that was just typed: in "One two " with the caret at 8, the space at 3 is found, and "two
      // " from 4 on becomes bold.
      const start = text.getTextContent().lastIndexOf(' ', anchor.offset - 2) + 1
      if (!$isTextNode(text) || start >= anchor.offset) return
      anchor.set(text.getKey(), start, 'text')
      selection.formatText('bold')
      // Formatting may split the text, so the anchor goes to where the focus is by now. Left open,
      // the selection would be replaced by what is typed next.
      selection.anchor.set(focus.key, focus.offset, focus.type)
    })
  },
  async heading(window) {
    window.select((selection) => void $block(selection).selectStart())
    await window.type('# ')
  },
  async list(window) {
    await window.command(INSERT_PARAGRAPH_COMMAND, undefined)
    await window.type('- item')
  },
  block(window, chance) {
    const kinds = Object.keys(BLOCKS) as BlockKind[]
    window.change(() => $chooseBlock(kinds[chance % kinds.length] ?? 'paragraph'))
  },
  tab(window, chance) {
    // An odd chance holds Shift. An event that is not cancelable would ignore `preventDefault`.
    const options = { key: 'Tab', shiftKey: chance % 2 === 1, cancelable: true }
    return window.command(KEY_TAB_COMMAND, new KeyboardEvent('keydown', options))
  },
  cut(window, chance) {
    window.select((selection) => {
      // The last text has none after it, and an empty page has neither: nothing is cut then.
      const [start, end] = $texts().slice(chance % $texts().length)
      if (!start || !end) return
      // Ends at the start of the next text and not at the end of this one, so that a border
      // between two blocks is within the range too.
      selection.setTextNodeRange(start, 0, end, 0)
      selection.removeText()
    })
  },
} satisfies Record<string, (window: SharedWindow, chance: number) => void | Promise<void>>

/**
 * Hearing needs the other windows, which an act does not get, and so `walk` does it itself.
 */
type Act = keyof typeof acts | 'hear'

interface Step {
  who: number
  act: Act
  chance: number
}

/**
 * A name that is given more than once is drawn more often. The size lets the walks grow up to
 * `maxLength`, where fast-check would by default keep them short.
 */
const steps = (...names: Act[]) =>
  fc.array(fc.record({ who: fc.nat(2), act: fc.constantFrom(...names), chance: fc.nat(4095) }), {
    maxLength: 80,
    size: 'max',
  })

/** Takes the steps, and answers what the page holds in the end, for everybody. */
async function walk(markdown: string, taken: Step[]) {
  const saved = savedPage(markdown)
  // The client ids are fixed, since Yjs orders what is written at one place by them: random ones
  // would make a seed end differently each time.
  const windows = [1, 2, 3].map((clientId) => new SharedWindow(saved, clientId))
  const meet = (window: SharedWindow, count?: number) => {
    for (const other of windows) if (other !== window) window.hear(other, count)
  }
  try {
    for (const { who, act, chance } of taken) {
      const window = windows[who]!
      // Takes one update, three or all from each of the others, so that a window may go on writing
      // with half of what they did.
      if (act === 'hear') meet(window, [1, 3, Infinity][chance % 3])
      else await acts[act](window, chance)
      await window.rest()
    }
    // Hearing may make a window write something itself, which the others then have to hear as
    // well. One round is therefore not always enough, and a walk that still goes on after 21
    // rounds fails.
    for (let turn = 0; windows.some((window) => window.unheardBy(windows)); turn += 1) {
      if (turn > 20) throw new Error('The windows never come to rest.')
      for (const window of windows) meet(window)
      for (const window of windows) await window.rest()
    }
    const [one] = windows
    for (const window of windows) {
      expect(window.content).toEqual(one!.content)
      // A page opened afresh from the document of the window must show the same as its editor
      // does.
      expect(window.saved).toEqual(one!.content)
    }
    return JSON.stringify(one!.content.state)
  } finally {
    for (const window of windows) window.close()
  }
}

test('whatever three people do in a page at once, their windows and the document end the same', async () => {
  // Hearing is 3 of the 19 names, so that the windows drift apart for a while and meet again.
  const all = steps(...(Object.keys(acts) as Act[]), 'type', 'pause', 'hear', 'hear', 'hear')
  const property = fc.asyncProperty(all, async (taken) => void (await walk(PAGE, taken)))
  await fc.assert(property, walks)
}, 600_000)

test('no letter is lost that nobody deleted', async () => {
  // Only acts that delete nothing, so that a missing letter was lost in bringing the windows
  // together.
  const writing = steps(
    'letter',
    'letter',
    'letter',
    'enter',
    'bold',
    'heading',
    'tab',
    'move',
    'hear',
  )
  const property = fc.asyncProperty(writing, async (taken) => {
    const page = await walk('One two three.\n\nLast line here.', taken)
    const letters = taken.filter(({ act }) => act === 'letter').map(({ chance }) => letter(chance))
    // Compares the lost letters with an empty list, so that a failure names them.
    expect(letters.filter((written) => !page.includes(written))).toEqual([])
  })
  await fc.assert(property, walks)
}, 600_000)

test('whoever writes alone can take back every step, and do it again', async () => {
  const doing = Object.keys(acts).filter((act) => !['undo', 'redo', 'pause', 'move'].includes(act))
  const alone = steps(...(doing as Act[]), 'type', 'move')
  const property = fc.asyncProperty(alone, async (taken) => {
    const window = new SharedWindow(savedPage(PAGE), 1)
    const page = () => JSON.stringify(window.content.state)
    try {
      const pages = [page()]
      for (const { act, chance } of taken.slice(0, 30)) {
        if (act !== 'hear') await acts[act](window, chance)
        await window.rest()
        // Closes the undo step, or quick acts would be undone together and pages between them be
        // passed over.
        window.pause()
        // An act that changed nothing adds no page, since there is nothing to undo for it.
        if (page() !== pages.at(-1)) pages.push(page())
      }
      /** Markdown that was typed is undone to its signs first, and so in more steps than were taken. */
      const until = async (wanted: string, act: 'undo' | 'redo') => {
        for (let times = 0; times < 100 && page() !== wanted; times += 1) await acts[act](window)
        expect(JSON.parse(page())).toEqual(JSON.parse(wanted))
      }
      // The first page wanted is the present one, which takes no undo. The second way back shows
      // that redoing has left steps that can be undone again.
      for (const before of pages.toReversed()) await until(before, 'undo')
      for (const after of pages) await until(after, 'redo')
      for (const before of pages.toReversed()) await until(before, 'undo')
    } finally {
      window.close()
    }
  })
  await fc.assert(property, walks)
}, 600_000)
