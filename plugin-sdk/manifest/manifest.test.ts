/*
 * Runs whole manifests through validateManifest and compares the result or the sentence of the
 * refusal. One manifest, full, declares nearly the whole range of what is allowed and serves the
 * tests of copying, tool names and translation. The tables of refusals start from manifestOf and
 * change as little as it takes to break one rule, so the expected sentence shows which rule spoke.
 * Small makers of views, activities, resources and tools supply valid parts, and what they are
 * given overrides their fields. The tests at the end cover file matching and plugins made of
 * themes alone.
 */
import { expect, test } from 'vitest'
import { ICON, manifestOf, MIDNIGHT, themeBundle } from '../testing.ts'
import { PERMISSIONS } from '../permissions.ts'
import { pluginAgentToolNames } from './agent-contributions.ts'
import { pluginCardMatches, pluginFileViewerMatches } from './file-matches.ts'
import { localizeManifest, manifestIn } from './localization.ts'
import { pluginUsesBuiltins, pluginUsesBundledAccess, validateManifest } from './manifest.ts'

/**
 * The ID doubles as title and file name, so view('page') stands for page.html. Further fields come
 * last and can replace these.
 */
const view = (id: string, more: object = {}) => ({ id, title: id, html: `${id}.html`, ...more })
/**
 * Both fields are needed for a valid dialog. It is used as a good create view in full and as a bad
 * sidebar in the table of refusals.
 */
const dialog = view('ask', { theme: 'zarvo', presentation: 'dialog' })
/**
 * Points at the view "side", so a manifest that uses it has to declare that view as well.
 */
const activity = (more: object = {}) => ({
  id: 'side',
  title: 'Side',
  icon: ICON,
  view: 'side',
  ...more,
})
/**
 * Holds a plain text, a rich text and a number, so that name can serve as a title field while
 * notes is refused for being rich.
 */
const schema = {
  type: 'object',
  properties: {
    name: { type: 'string' },
    notes: { type: 'string', format: 'rich-text' },
    size: { type: 'integer' },
  },
  required: ['name', 'notes', 'size'],
}
/**
 * A resource of the plugin's own, without builtin. Passing builtin: "task" on top leaves the
 * schema in place, which makes it a refused mixture.
 */
const resource = (more: object = {}) => ({
  type: 'entry',
  title: 'Entry',
  icon: ICON,
  schema,
  titleField: 'name',
  ...more,
})
/**
 * Its access is "read" and its handler a script. Changing the access to "execute" and keeping the
 * script gives a refused tool; in full that access goes with a builtin handler.
 */
const tool = (more: object = {}) => ({
  name: 'sum',
  description: 'Adds.',
  access: 'read',
  inputSchema: { type: 'object' },
  handler: 'tools/sum.js',
  ...more,
})
const command = { id: 'go', title: 'Go' }

/** Everything that a manifest can declare, once. */
const full = manifestOf(
  {
    permissions: ['storage', 'process', 'tasks', 'relations:read', 'workspace:read', 'docs:read'],
    executables: ['git', 'python3.12'],
    network: ['https:', 'wss://live.example.com:8443'],
    l10n: { 'pt-BR': { Notes: 'Notas', Entry: 'Registro' }, 'zh-Hans-CN': {} },
  },
  {
    commands: [{ ...command, keybinding: 'Mod+Shift+Alt+7', keywords: 'start run' }],
    views: [
      view('side', { icon: { ...ICON, fill: true } }),
      view('page', { theme: 'zarvo' }),
      view('go'),
      dialog,
    ],
    activities: [activity({ tab: 'page' })],
    settings: [{ id: 'options', title: 'Options', view: 'go' }],
    viewTypes: [
      {
        id: 'log',
        title: 'Log',
        icon: ICON,
        items: { source: 'records', type: 'entry', view: 'page' },
        create: { title: 'New', view: 'ask' },
        actions: [{ id: 'a', title: 'A', view: 'ask' }],
      },
    ],
    homeSections: [
      {
        id: 'home',
        title: 'Home',
        icon: ICON,
        items: { source: 'tasks', view: 'side' },
        create: { title: 'New', command: 'go' },
      },
    ],
    themes: [{ ...MIDNIGHT, agentThemes: { codex: { name: 'nord' } } }],
    cards: [
      { id: 'card', title: 'Card', view: 'page', match: { extensions: ['md'] }, filePreview: true },
    ],
    fileViewers: [{ id: 'csv', title: 'CSV', view: 'page', extensions: ['csv'] }],
    webLinkViewers: [{ id: 'web', title: 'Web', view: 'page' }],
    resources: [
      resource({
        mention: { search: true },
        agents: { read: true, write: true },
        markdown: '# {{ name }} {{',
      }),
      { type: 'task', title: 'Task', icon: ICON, builtin: 'task', mention: true },
    ],
    agentTools: [tool(), tool({ name: 'run', access: 'execute', handler: 'builtin:tasks.list' })],
    predicates: [{ code: 'cites', label: 'cites', inverseLabel: 'is cited by' }],
    noteDocks: [{ id: 'dock', view: 'page', on: 'notes', place: 'fill', fields: ['a field'] }],
    noteSections: [{ id: 'section', view: 'page', on: 'ruzavures' }],
    menus: [{ id: 'menu', place: 'event', command: 'go', title: 'Go', icon: 'calendar' }],
  },
)

// Validation must leave its input alone, although the result differs from it in one permission.
test('a manifest comes back as a copy, with the present name of a permission', () => {
  const copy = validateManifest(full)
  // Index 4 of the permissions is workspace:read, which comes back as daemon:folder:read. Adding a
  // permission before it in full moves the index.
  expect(copy).toEqual({ ...full, permissions: full.permissions.with(4, 'daemon:folder:read') })
  copy.contributes.commands[0]!.title = 'Changed'
  expect(command.title).toBe('Go')
  // The old name is still in the input, so the renaming took place in the copy.
  expect(full.permissions).toContain('workspace:read')
})

/**
 * An expected text may be a part of the sentence, as toThrow looks for it within the message. The
 * fragments in the tables need to be long enough to tell one rule from another.
 */
const ONLY_THEMES = 'Only theme-only plugins without permissions may omit main.'
const IDENTITY = 'Invalid plugin identity'
const FIELD = 'Unsupported plugin manifest field.'

test.each<[string, object, string]>([
  ['a name of 101 units', { name: 'a'.repeat(101) }, IDENTITY],
  ['a name of two lines', { name: 'a\nb' }, IDENTITY],
  ['a version of two numbers', { version: '1.0' }, IDENTITY],
  ['build metadata', { version: '1.0.0+7' }, IDENTITY],
  ['a main script outside', { main: '../main.js' }, IDENTITY],
  ['a foreign field', { authors: [] }, FIELD],
  [
    'an unknown permission',
    { permissions: ['all'] },
    'Unsupported or duplicate plugin permission.',
  ],
  [
    'one permission under both names',
    { permissions: ['workspace:read', 'daemon:folder:read'] },
    'Unsupported or duplicate plugin permission.',
  ],
  ['processes without programs', { permissions: ['process'] }, 'Process access requires'],
  [
    'a program by its path',
    { permissions: ['process'], executables: ['/bin/sh'] },
    'Process access',
  ],
  ['programs without access', { executables: ['git'] }, 'Executable declarations require'],
  [
    'writing without reading',
    { permissions: ['comments:write'] },
    'comments:write extends comments:read',
  ],
  [
    'a service written and not read',
    { permissions: ['connection:linear:api'] },
    'connection:linear:write and :api extend connection:linear:read; declare it too.',
  ],
  ['no script', { main: undefined }, ONLY_THEMES],
  ...[
    'http:',
    'https://a.example/',
    'https://A.example',
    'https://a.example:443',
    'https://u@a.example',
    'https://a.example:65536',
  ].map((origin): [string, object, string] => [
    `the server ${origin}`,
    { network: [origin] },
    'network lists up to four',
  ]),
])('%s is refused', (_, change, sentence) => {
  // The change lies over an otherwise valid manifest, so the refusal comes from the named fault.
  // The origins at the end of the table fail for different reasons, among them a path, a capital
  // letter, a user and a port above 65535, and share one sentence.
  expect(() => validateManifest(manifestOf(change))).toThrow(sentence)
})

/**
 * One view for an activity, one that stays free for tabs and pages, and one dialog. Rows that test
 * activities or view types include them, or the missing view would be the fault found.
 */
const views = [view('side'), view('page'), dialog]
test.each<[string, object, string, string[]?]>([
  [
    'a prototype for a family',
    { __proto__: null, views: undefined },
    'up to 32 commands and 32 views',
  ],
  ['33 commands', { commands: Array(33).fill(command) }, 'up to 32 commands and 32 views'],
  ['the same view twice', { views: [view('a'), view('a')] }, 'Invalid or duplicate contribution.'],
  [
    'Alt before Shift',
    { commands: [{ ...command, keybinding: 'Mod+Alt+Shift+K' }] },
    'Command keybindings are',
  ],
  [
    'a dialog without the look',
    { views: [view('a', { presentation: 'dialog' })] },
    'Dialog views declare',
  ],
  [
    'an icon that is not filled',
    { views: [view('a', { icon: { ...ICON, fill: false } })] },
    'Invalid view icon.',
  ],
  [
    'an icon with a script',
    { views: [view('a', { icon: { path: 'M0 0"/><script>' } })] },
    'Invalid icon path.',
  ],
  [
    'a filled activity',
    { views, activities: [activity({ icon: { ...ICON, fill: true } })] },
    FIELD,
  ],
  [
    'tabs without a context',
    { views, activities: [activity({ tabs: ['page'] })] },
    'names up to eight',
  ],
  [
    'another activity’s view as a tab',
    {
      views,
      activities: [
        activity({ placement: 'contextual', tabs: ['page'] }),
        activity({ id: 'b', view: 'page' }),
      ],
    },
    'names up to eight',
  ],
  [
    'settings of any shape are read before their check',
    { views, activities: [activity()], settings: [null, 7, { view: [] }] },
    'Invalid or duplicate settings page.',
  ],
  [
    'a dialog at the side',
    { views, activities: [activity({ view: 'ask' })] },
    'Dialog views cannot be',
  ],
  ['cards that may read no file', { cards: [] }, 'File-backed cards require'],
  ['no link viewer', { webLinkViewers: [] }, 'A plugin supports one web link viewer.'],
  ['no menu', { menus: [] }, 'A plugin adds up to four menu actions.'],
  [
    'records that are the application’s',
    {
      views,
      viewTypes: [
        {
          id: 'a',
          title: 'A',
          icon: ICON,
          items: { source: 'records', type: 'task', view: 'page' },
        },
      ],
      resources: [{ type: 'task', title: 'Task', icon: ICON, builtin: 'task' }],
    },
    'A view type lists records of one of the plugin’s declared resource types.',
  ],
  [
    'a style for a colour',
    { themes: [{ ...MIDNIGHT, tokens: { '--ed-card': 'url(//a)' } }] },
    'Theme tokens require',
  ],
  [
    'a size for a colour',
    { themes: [{ ...MIDNIGHT, tokens: { '--ed-ui-font-size': '#fff' } }] },
    'Theme tokens require',
  ],
  ['notes read for no tool', { resources: [resource()] }, 'docs:read is granted', ['docs:read']],
  ['a rich title', { resources: [resource({ titleField: 'notes' })] }, 'titleField names'],
  [
    'a title from the prototype',
    { resources: [resource({ titleField: 'toString' })] },
    'titleField names',
  ],
  [
    'writing agents that cannot read',
    { resources: [resource({ agents: { write: true } })] },
    'Agent write access',
  ],
  ['an empty placeholder', { resources: [resource({ markdown: '{{}}' })] }, 'Markdown templates'],
  [
    'a builtin with more',
    { resources: [resource({ builtin: 'task' })] },
    'Built-in resource types declare',
  ],
  [
    'a tool that runs what it likes',
    { agentTools: [tool({ access: 'execute' })] },
    'Only built-in handlers',
  ],
  [
    'a tool named like a generated one',
    {
      resources: [resource({ agents: { read: true } })],
      agentTools: [tool({ name: 'entry_list' })],
    },
    'A custom agent tool collides',
  ],
])('%s is refused among contributions', (_, contributes, sentence, permissions = []) => {
  // Rows without a fourth value get no permissions. That is what makes the row of empty cards
  // fail: the missing permission is reported before the list is read.
  expect(() => validateManifest(manifestOf({ permissions }, contributes))).toThrow(sentence)
})

test('a tool cannot pass for one of the application’s', () => {
  const tools = { agentTools: [tool()] }
  // The ID tasks.extra turns into the prefix tasks_extra, which is reserved. The next case has the
  // same word after the point and is accepted, so the beginning of the ID is what counts.
  expect(() => validateManifest(manifestOf({ id: 'tasks.extra' }, tools))).toThrow(
    'Plugin tasks.extra cannot contribute agent tools: its tool prefix tasks_extra is reserved.',
  )
  expect(validateManifest(manifestOf({ id: 'zarvo.tasks' }, tools)).id).toBe('zarvo.tasks')
  // The names generated for the resource come first, then the plugin's own tools in their order.
  // The builtin type task adds none, and the point in the plugin ID becomes an underscore.
  expect(pluginAgentToolNames(validateManifest(full))).toEqual(
    ['entry_list', 'entry_read', 'entry_search', 'entry_write', 'sum', 'run'].map(
      (name) => `acme_notes_${name}`,
    ),
  )
})

test('only what a stranger may hold passes as a stranger’s', () => {
  // Returns both answers for one manifest, first bundled access and then builtins, so that each
  // line below also shows which of the two stays false.
  const uses = (change: object, contributes = {}) => {
    const manifest = validateManifest(manifestOf(change, contributes))
    return [pluginUsesBundledAccess(manifest), pluginUsesBuiltins(manifest)]
  }
  expect(uses({ permissions: ['agents', 'tasks'] })).toEqual([false, false])
  expect(uses({ network: ['https:'] })).toEqual([true, false])
  expect(uses({ permissions: ['search'] })).toEqual([true, false])
  // A key binding is enough to count as using builtins, without a single permission.
  expect(uses({}, { commands: [{ ...command, keybinding: 'Mod+K' }] })).toEqual([false, true])
  // Pins the size of the list, so a permission added or removed fails here and the cases above get
  // another look.
  expect(PERMISSIONS).toHaveLength(42)
})

test.each<[unknown, string]>([
  [[], 'l10n maps up to sixteen language tags to translations.'],
  [{ PT: {} }, 'l10n languages are BCP 47 tags such as pt-BR, not "PT".'],
  [{ pt: { Secret: 'a' } }, 'l10n.pt translates text the manifest does not show: "Secret".'],
  [{ pt: { toString: 'a' } }, 'translates text the manifest does not show'],
  [{ pt: { Entry: 'a'.repeat(41) } }, 'must be text of up to 40 characters.'],
])('the translations %j are refused', (l10n, sentence) => {
  // The same text as the title of a command, which could be longer.
  const contributes = { commands: [{ id: 'go', title: 'Entry' }], resources: [resource()] }
  // The row with 41 characters would fit the command title, which takes 100. It is refused because
  // the resource title with the same text takes 40, and the smaller limit holds.
  expect(() => validateManifest(manifestOf({ l10n }, contributes))).toThrow(sentence)
})

// Covers the three outcomes: a related language is found, none is found, and there is nothing to
// translate.
test('a manifest is read in the language that suits best', () => {
  const manifest = validateManifest(full)
  // pt_PT has no table of its own and gets pt-BR, in spite of the underscore and the other region.
  // "Task" has no translation and stays as it is, and the type "entry" is an identifier, not a
  // text for people.
  expect(manifestIn('pt_PT', manifest)).toMatchObject({
    name: 'Notas',
    contributes: { resources: [{ type: 'entry', title: 'Registro' }, { title: 'Task' }] },
  })
  // The translated name went into a copy, so the validated manifest still has its own.
  expect(manifest.name).toBe('Notes')
  expect(manifestIn('de', manifest)).toEqual(manifest)
  // Equal but not the same object: even without a translation, manifestIn gives the caller a
  // manifest of its own.
  expect(manifestIn('de', manifest)).not.toBe(manifest)
  // localizeManifest, by contrast, hands back the very object when the table is empty, and
  // manifestIn relies on this to tell when it must copy.
  expect(localizeManifest(manifest, {})).toBe(manifest)
})

test('files are matched by the end of their name', () => {
  const card = { match: { extensions: ['makefile', 'md'], contentIncludes: 'Marp' } }
  // A name without a point is taken whole and in lowercase, so Makefile matches "makefile". The
  // text is compared without regard to case as well.
  expect(pluginCardMatches(card, 'Makefile', '# MARP')).toBe(true)
  // The 65,536 spaces fill exactly the part that is searched, so the word begins one unit too
  // late.
  expect(pluginCardMatches(card, 'a.md', `${' '.repeat(65_536)}marp`)).toBe(false)
  // A card without match takes no file, even though its text condition is absent too.
  expect(pluginCardMatches({}, 'a.md', '')).toBe(false)
  const viewer = { extensions: ['makefile', 'env'] }
  // Viewers differ from cards in wanting a point in the name: makefile is refused although it is
  // listed, while .ENV counts as the extension env.
  expect(['makefile', '.ENV'].map((name) => pluginFileViewerMatches(viewer, name))).toEqual([
    false,
    true,
  ])
})

test('a plugin of themes needs no script and no files', () => {
  expect(validateManifest(themeBundle().manifest).contributes.themes).toHaveLength(1)
  // The empty list of themes takes away what excuses the missing script, so the sentence is the
  // same as for an ordinary plugin without main.
  expect(() => validateManifest(themeBundle('acme.empty', []).manifest)).toThrow(ONLY_THEMES)
})
