/*
 * Checks the helpers that stand between a project's files and its preview: entry paths, dragged
 * files, frameworks, layer commands, hovers, inspections and anchors. Most take loosely shaped
 * input and answer null, instead of throwing, when it does not fit. The fixtures in the middle
 * build on each other by spreading, so a change to `source` reaches nearly every command below.
 */
import { describe, expect, it } from 'vitest'
import { anchorResolutions } from './anchor-resolutions.ts'
import { draggedProjectFilePath } from './board.ts'
import { joinEntry, parentEntry, relativeEntry } from './entry-paths.ts'
import { sourceFramework } from './frameworks.ts'
import { elementHover, layerClipboard, layerCommand, runtimeInspection } from './source.ts'

describe('paths of entries', () => {
  // A shared beginning is not enough: `/workspace/x` is not within `/work`. Both kinds of slash
  // match each other, while case matters.
  it.each([
    ['C:\\work\\a.md', 'C:/work', 'a.md'],
    ['/workspace/x', '/work', null],
    ['/work', '/work/', null],
    ['/work/', '/work/', ''],
    ['/a', '/', 'a'],
    ['/Work/a', '/work', null],
  ])('finds %s within %s', (file, entry, path) => expect(relativeEntry(file, entry)).toBe(path))

  // The joined path takes on the separator of its directory, and a trailing one is not doubled.
  it.each([
    ['C:\\work\\', 'C:\\work\\src\\a.md'],
    ['C:/work', 'C:/work/src/a.md'],
    ['/work/', '/work/src/a.md'],
    ['/', '/src/a.md'],
  ])('joins in %s', (directory, file) => expect(joinEntry(directory, 'src/a.md')).toBe(file))

  // A root keeps its separator, so the folder of `C:\a` is `C:\` and not `C:`.
  it.each([
    ['/a', '/'],
    ['C:\\a', 'C:\\'],
    ['a', ''],
    ['/a/b', '/a'],
    ['C:\\a\\b', 'C:\\a'],
  ])('finds the folder of %s', (file, folder) => expect(parentEntry(file)).toBe(folder))

  it('takes only files inside the project they were dragged from', () => {
    // The second argument is the open project; `project` says where the drag began, and the two
    // must agree.
    const dragged = (file: string, project = '/work') =>
      draggedProjectFilePath({ project, file }, '/work')
    expect(dragged('/work/src/a.md')).toBe('src/a.md')
    // The project folder itself, an empty path part and a step upwards are all refused.
    for (const path of [dragged('/work'), dragged('/work/a//b'), dragged('/work/../etc/passwd')]) {
      expect(path).toBeNull()
    }
    expect([dragged('/work/a', '/other'), draggedProjectFilePath(null, '/work')]).toEqual([
      null,
      null,
    ])
  })

  // Case is ignored, and a name without a dot is taken as the extension itself, as `html` shows.
  it('knows the framework of a file by its extension', () => {
    expect(['App.Vue', 'page.jsx', 'notes.md', 'html'].map(sourceFramework)).toEqual([
      'vue',
      'react',
      null,
      'html',
    ])
  })
})

/**
 * The revision is 64 characters long. `target` adds the id of an element to it, whereas `placed`
 * points to a tag by line and column.
 */
const source = { file: 'a.html', revision: '0a'.repeat(32) }
const target = { ...source, elementId: 'html:3' }
const placed = { ...source, line: 3, column: 0, tag: 'p' }
/**
 * Has no source of its own: with the bare `source` it is accepted only together with `atRoot`.
 */
const drawing = {
  type: 'draw',
  tool: 'frame',
  rect: { x: 0.5, y: 0, width: 10, height: 10 },
  layout: 'flow',
  positionParent: false,
}
const clipboard = { kind: 'zarvo-layer', version: 1, file: '', template: '<p></p>' }
const geometry = (values: object) => ({ type: 'geometry', source: target, id: 'a', values })

describe('what a preview sends', () => {
  // `toBe` demands the very object that was passed in, so a command is checked but not copied.
  it.each([
    { ...drawing, source, atRoot: true },
    { ...drawing, source: placed },
    { type: 'text', source: target, id: 'a', value: '' },
    geometry({ left: '0px', top: '-12.5px !important' }),
    geometry({ width: '1px', right: 'auto !important' }),
    { type: 'paste', source: target, clipboard: JSON.stringify(clipboard) },
    { type: 'earlier', source: target },
    { type: 'move', source: target, target: placed, placement: 'before' },
    { type: 'duplicate', source: target },
  ])('passes on the command %j', (command) => expect(layerCommand(command)).toBe(command))

  // Several rows sit just beside an accepted one: `left` may be `0px` but `width` may not, and
  // `auto` is refused for `left` though `right` takes it. An empty set of values is refused too,
  // as is a `placement` on a command that has no use for it.
  it.each([
    null,
    { ...drawing, source },
    { ...drawing, source: target, tool: 'script' },
    { ...drawing, source: target, rect: { ...drawing.rect, width: 0 } },
    { type: 'delete', source: { ...target, revision: '' } },
    { type: 'delete', source: { ...target, elementId: 'php:3' } },
    geometry({ width: '0px' }),
    geometry({ left: '2em' }),
    geometry({ left: 'auto' }),
    geometry({ right: '0px' }),
    geometry({ color: 'red' }),
    geometry({}),
    { type: 'move', source: target, placement: 'before' },
    { type: 'duplicate', source: target, placement: 'before' },
    { type: 'paste', source: target, clipboard: 'text' },
    { type: 'toString', source: target },
  ])('drops the command %j', (command) => expect(layerCommand(command)).toBeNull())

  it('reads a copied layer from its record or its text', () => {
    expect(layerClipboard(JSON.stringify(clipboard))).toEqual(clipboard)
    expect(layerClipboard({ ...clipboard, version: 2 })).toBeNull()
    expect(layerClipboard({ ...clipboard, template: '' })).toBeNull()
  })

  it('keeps of a hover what can be shown', () => {
    const hover = {
      target: { file: 'a.html', revision: 'r', elementId: 'html:3' },
      name: 'p',
      box: { x: 0, y: 0, width: 4, height: 2 },
    }
    // The strict comparison also fails on a `marker` key that is present but undefined.
    expect(elementHover({ ...hover, extra: 1 })).toStrictEqual(hover)
    expect(elementHover({ ...hover, marker: 'a b' })).toBeNull()
    expect(elementHover({ ...hover, box: { ...hover.box, width: 0 } })).toBeNull()
  })

  it('bounds an inspection', () => {
    const component = { instanceId: '1', name: 'App', props: {} }
    const inspection = {
      instanceId: '1',
      url: '',
      hierarchy: [{ instanceId: '1', label: 'p' }],
      components: [component],
      box: { x: 0, y: 0, width: 0, height: 0 },
      styles: { color: 'red' },
    }
    // An object that holds itself cannot be written as JSON, where `JSON.stringify` throws; the
    // inspection must still come back as null.
    const circular: Record<string, unknown> = {}
    circular.self = circular
    expect(runtimeInspection(inspection)).toBe(inspection)
    // Each change spoils one field of an inspection that passes otherwise. Its box may have no
    // size, unlike that of a hover.
    for (const change of [
      { components: Array(21).fill(component) },
      { components: [{ ...component, props: circular }] },
      { url: 'a'.repeat(64_000) },
      { styles: { color: 1 } },
    ]) {
      expect(runtimeInspection({ ...inspection, ...change })).toBeNull()
    }
  })
})

describe('anchors on screen', () => {
  // The negative `y` is deliberate: an anchor above the top edge still counts as resolved.
  const rect = { x: 0, y: -5, width: 4, height: 2 }

  it('takes one answer for each marker', () => {
    const answer = [
      { marker: 'b', status: 'hidden', rect: 'anything' },
      { marker: 'a', status: 'resolved', rect: { ...rect, extra: 1 } },
      { marker: 'c', status: 'ambiguous' },
    ]
    // The answers keep their own order, not that of the markers asked for. A rectangle is kept
    // only for a resolved anchor, so the odd one on the hidden `b` is dropped without refusing the
    // answer.
    expect(anchorResolutions(answer, ['a', 'b', 'c'])).toStrictEqual([
      { marker: 'b', status: 'hidden' },
      { marker: 'a', status: 'resolved', rect },
      { marker: 'c', status: 'ambiguous' },
    ])
  })

  // Vitest spreads each row into arguments, hence the extra brackets around every answer. One
  // missing, repeated or unknown marker refuses the whole answer, and so does a resolved one whose
  // rectangle is absent or has no width.
  it.each([
    [[]],
    [
      [
        { marker: 'a', status: 'hidden' },
        { marker: 'a', status: 'hidden' },
      ],
    ],
    [
      [
        { marker: 'a', status: 'hidden' },
        { marker: 'c', status: 'hidden' },
      ],
    ],
    [
      [
        { marker: 'a', status: 'hidden' },
        { marker: 'b', status: 'resolved' },
      ],
    ],
    [
      [
        { marker: 'a', status: 'hidden' },
        { marker: 'b', status: 'resolved', rect: { ...rect, width: 0 } },
      ],
    ],
  ])('refuses %j', (answer) => expect(anchorResolutions(answer, ['a', 'b'])).toBeNull())
})
