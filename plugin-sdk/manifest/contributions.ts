/**
 * What a plugin adds to the interface, family by family in the order in which authors hear of faults.
 * Record types and agent tools are checked beside them, in `agent-contributions`.
 */
import { fieldsOf, type JsonObject, jsonObject, jsonObjects } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { parseAgentThemes } from '@zarvo/contracts/daemon/agent-themes'
import type { Permission } from '../permissions.ts'
import { validateThemeTokens } from '../theme-tokens.ts'
import {
  checkFamily,
  checkIcon,
  ensure,
  keys,
  plainText,
  pluginPath,
  titled,
  uniqueTexts,
} from './rules.ts'
import { surfacesOf } from './surfaces.ts'

/** A key of Mod, then Shift and Alt where wanted, and one letter or digit. */
export function commandKeybinding(value: unknown): value is string {
  // The pattern fixes the order of the parts, so Mod+Shift+Alt+7 passes while Mod+Alt+Shift+K,
  // mod+K and Mod+k are refused. The type is tested first because a regular expression would turn
  // another value into text.
  return typeof value === 'string' && /^Mod(?:\+Shift)?(?:\+Alt)?\+[A-Z0-9]$/.test(value)
}

/**
 * Extensions are written in lowercase and without the point, because file matching compares them
 * with the lowercased last part of a file name. An entry such as "MD" or ".md" could not match
 * there, so it is refused here.
 */
const fileExtensions = (value: unknown): boolean =>
  uniqueTexts(value, 16, (entry) => typeof entry === 'string' && /^[a-z0-9]{1,16}$/.test(entry))

/**
 * Commands and views share this sentence, so whichever list is too long or missing is refused in
 * the same words.
 */
const COMMANDS_AND_VIEWS = 'A plugin supports up to 32 commands and 32 views.'

/**
 * The order of the calls decides which fault is heard first, as a failed check throws and the rest
 * do not run. Menus and Home sections also rely on standing after checkCommands, since they look
 * up the IDs of the commands. Permissions go to the families in which an entry, or the family as a
 * whole, needs access.
 */
export function checkContributions(contributes: JsonObject, permissions: readonly Permission[]) {
  checkPredicates(contributes)
  checkCommands(contributes)
  checkViews(contributes)
  checkActivities(contributes, permissions)
  checkSettings(contributes)
  checkViewTypes(contributes, permissions)
  checkNoteDocks(contributes)
  checkNoteSections(contributes)
  checkMenus(contributes)
  checkHomeSections(contributes, permissions)
  checkThemes(contributes)
  checkCards(contributes, permissions)
  checkViewers(contributes)
}

/**
 * Predicates are identified by their code instead of an ID and carry two labels in place of a
 * title. A plugin without predicates leaves the family out: an empty list falls below the least of
 * 1 and is refused.
 */
function checkPredicates({ predicates }: JsonObject): void {
  if (predicates === undefined) return
  checkFamily(
    predicates,
    {
      least: 1,
      most: 16,
      count: 'A plugin declares up to sixteen predicates.',
      id: 'code',
      // A code has 1 to 32 characters and starts with a letter, so is_cited_by passes and 2nd or
      // Cites does not.
      idForm: (code) => typeof code === 'string' && /^[a-z][a-z0-9_]{0,31}$/.test(code),
      invalid: 'Predicates need unique lowercase codes (letters, digits and _).',
      keys: ['code', 'label', 'inverseLabel'],
    },
    ({ label, inverseLabel }) =>
      ensure(
        plainText(label, 80) && plainText(inverseLabel, 80),
        'Predicates need a label and an inverse label of up to 80 characters.',
      ),
  )
}

function checkCommands({ commands }: JsonObject): void {
  checkFamily(
    commands,
    {
      most: 32,
      count: COMMANDS_AND_VIEWS,
      needs: titled(),
      invalid: 'Invalid or duplicate contribution.',
      keys: ['id', 'title', 'keybinding', 'keywords'],
    },
    ({ keybinding, keywords }) => {
      // The binding is optional, but null is not the same as leaving it out and is refused.
      ensure(
        keybinding === undefined || commandKeybinding(keybinding),
        'Command keybindings are Mod+<letter or digit>, with optional Shift and Alt, e.g. Mod+K.',
      )
      // Without a limit of its own, plainText takes up to 100 characters, the same as the default
      // limit of the texts that can be translated.
      ensure(
        keywords === undefined || plainText(keywords),
        'Command keywords are text of up to 100 characters.',
      )
    },
  )
}

/**
 * There is no early return for undefined as in the optional families: a manifest has to carry this
 * list, though it may be empty. The later checks take their idea of a declared view from here.
 */
function checkViews({ views }: JsonObject): void {
  checkFamily(
    views,
    {
      most: 32,
      count: COMMANDS_AND_VIEWS,
      needs: titled(),
      invalid: 'Invalid or duplicate contribution.',
      keys: ['id', 'title', 'html', 'icon', 'theme', 'presentation'],
    },
    ({ html, icon, theme, presentation }) => {
      ensure(pluginPath(html, '.html'), 'Views require a relative HTML file.')
      if (icon !== undefined) {
        // A view icon is an outline icon that may also say fill: true. The shared icon check does
        // not know fill and would refuse it as a foreign field, so it is taken out first and the
        // remainder is checked.
        const { fill, ...outline } = fieldsOf(icon)
        // Leaving fill out is the one way to ask for an outline, so fill: false is refused. A
        // value that is no icon reaches checkIcon as false, which gives it the same sentence as a
        // malformed one.
        const isIcon = jsonObject(icon) && (fill === undefined || fill === true)
        checkIcon(isIcon && outline, 'Invalid view icon.')
      }
      ensure(theme === undefined || theme === 'zarvo', 'Unsupported plugin view theme.')
      // A dialog depends on the theme: presentation: "dialog" alone is refused, while theme:
      // "zarvo" may stand without a presentation.
      ensure(
        presentation === undefined || (presentation === 'dialog' && theme === 'zarvo'),
        'Dialog views declare presentation: "dialog" and theme: "zarvo".',
      )
    },
  )
}

function checkActivities(contributes: JsonObject, permissions: readonly Permission[]): void {
  if (contributes.activities === undefined) return
  // Whether a view counts as docked depends on the activities too: a view that one activity shows
  // as its own sidebar cannot be a tab of another. The whole of contributes is therefore read
  // here, before its later families have been checked.
  const { isView, isDocked } = surfacesOf(contributes)
  // Lives across the entries of the list, so that a second activity with the same view is refused
  // even when its ID differs.
  const shown = new Set()
  checkFamily(
    contributes.activities,
    {
      most: 8,
      count: 'A plugin supports up to eight activities.',
      needs: titled(),
      invalid: 'Invalid or duplicate activity.',
      keys: ['id', 'title', 'icon', 'view', 'placement', 'tabs', 'follows', 'tab'],
    },
    ({ placement, tabs, follows, tab, icon, view }) => {
      // Splits the rules below in two: tabs and follows belong to contextual activities, tab to
      // the others. An activity without a placement counts among the others.
      const isContextual = placement === 'contextual'
      ensure(
        isOneOf([undefined, 'sidebar', 'mainbar', 'contextual'], placement),
        'An activity is placed in the sidebar, the main bar or the contextual sidebar.',
      )
      ensure(
        tabs === undefined || (isContextual && uniqueTexts(tabs, 8, isDocked)),
        'A contextual activity names up to eight of its plugin’s docked views as its tabs.',
      )
      // The permission is built from the value, so follows: "relations" needs relations:read. The
      // value is compared with the two known names before it becomes part of a permission.
      ensure(
        follows === undefined ||
          (isContextual &&
            isOneOf(['relations', 'comments'], follows) &&
            permissions.includes(`${follows}:read`)),
        'A contextual activity follows relations or comments, with read access to them.',
      )
      ensure(
        tab === undefined || (!isContextual && isDocked(tab)),
        'A sidebar or main bar activity opens one of its plugin’s docked views as its tab.',
      )
      checkIcon(icon, 'Activities require an outline SVG path icon.')
      // A dialog view gets past this test and is refused by checkDialogPlaces, with a sentence
      // that names the reason.
      ensure(isView(view) && !shown.has(view), 'Activities require a unique declared sidebar view.')
      // Added after the test, or the activity would find its own view already taken.
      shown.add(view)
    },
  )
}

/**
 * Each settings page needs a view to itself. A view that serves as the sidebar of an activity is
 * refused, because the activities take part in deciding what is docked.
 */
function checkSettings({ settings, views, activities }: JsonObject): void {
  if (settings === undefined) return
  // The settings are left out of what is passed, so the pages under check cannot influence which
  // views they may use.
  const { isDockedOrDialog } = surfacesOf({ views, activities })
  const shown = new Set()
  checkFamily(
    settings,
    {
      most: 4,
      count: 'A plugin supports up to four settings pages.',
      needs: titled(),
      invalid: 'Invalid or duplicate settings page.',
      keys: ['id', 'title', 'description', 'icon', 'view'],
    },
    ({ description, icon, view }) => {
      ensure(
        description === undefined || plainText(description, 200),
        'Invalid settings page description.',
      )
      if (icon !== undefined) checkIcon(icon, 'Invalid settings page icon.')
      // Dialogs pass here, as the name of the test says, and are refused for settings pages in
      // checkDialogPlaces.
      ensure(
        isDockedOrDialog(view) && !shown.has(view),
        'Settings pages require a unique declared view that is not an activity sidebar.',
      )
      shown.add(view)
    },
  )
}

function checkViewTypes(contributes: JsonObject, permissions: readonly Permission[]): void {
  if (contributes.viewTypes === undefined) return
  const { isDocked, isDockedOrDialog } = surfacesOf(contributes)
  // Types with a builtin belong to the application and are left out: a plugin that declares type
  // "task" with builtin: "task" still cannot list it as its own records.
  const ownRecords = jsonObjects(contributes.resources)
    .filter(({ builtin }) => builtin === undefined)
    .map(({ type }) => type)

  // The two sources allow different fields, so the fields are checked once the source is known.
  // With source "tasks" a type is a foreign field; with "records" it is required.
  const checkItems = (items: unknown) => {
    const lists = 'A view type lists tasks or records, each opening a declared docked view.'
    const { source, type, view } = fieldsOf(items)
    // The rows of a view type open a docked view, so a dialog is refused here although create and
    // actions may open one.
    ensure(jsonObject(items) && isDocked(view) && isOneOf(['tasks', 'records'], source), lists)
    if (source === 'tasks') {
      ensure(
        permissions.includes('tasks'),
        'View types that list tasks require the tasks permission.',
      )
      keys(items, ['source', 'view'])
    } else {
      // The test for undefined matters because a resource without a type would put undefined in
      // the list, and items without a type would then match it.
      ensure(
        type !== undefined && ownRecords.includes(type),
        'A view type lists records of one of the plugin’s declared resource types.',
      )
      keys(items, ['source', 'type', 'view'])
    }
  }

  checkFamily(
    contributes.viewTypes,
    {
      most: 2,
      count: 'A plugin supports up to two view types.',
      needs: titled(40),
      invalid: 'Invalid or duplicate view type.',
      keys: ['id', 'title', 'icon', 'items', 'view', 'create', 'actions'],
    },
    ({ icon, view, create, actions, items }) => {
      checkIcon(icon, 'View types require an outline SVG path icon.')
      ensure(
        view === undefined || isDocked(view),
        'A view type’s own view is a declared docked view.',
      )
      if (create !== undefined) {
        // Creating may happen in a dialog, which is why this takes more views than the items do.
        ensure(
          jsonObject(create) && plainText(create.title, 40) && isDockedOrDialog(create.view),
          'A view type’s create action opens a declared docked or dialog view.',
        )
        keys(create, ['title', 'view'])
      }
      if (actions !== undefined) {
        // Actions are a family inside an entry, checked by a call of their own for each view type.
        // Their IDs are compared within that one list, so two view types can both have an action
        // "open".
        checkFamily(actions, {
          most: 4,
          count: 'A view type supports up to four actions.',
          // This view is the one of the action and hides the view of the surrounding view type.
          needs: ({ title, view }) => plainText(title, 40) && isDockedOrDialog(view),
          invalid:
            'View type actions require unique IDs, titles and a declared docked or dialog view.',
          keys: ['id', 'title', 'view'],
        })
      }
      checkItems(items)
    },
  )
}

/** What docks and sections share; the noun begins the sentences about their fields and places. */
function noteViews(noun: string, contributes: JsonObject) {
  // Worked out once for the family and shared by both returned checks, which run for each entry.
  // The callers return early when their family is absent, so this is not computed for nothing.
  const { isThemed } = surfacesOf(contributes)
  return {
    where: ({ view, on }: JsonObject) => {
      ensure(isThemed(view), `${noun} hosts a declared themed view that is not a dialog.`)
      // The value has to be written out: an entry without on is refused, not given a default.
      ensure(
        isOneOf(['notes', 'ruzavures'], on),
        `${noun} shows on every note or on records with the plugin’s Ruzavures.`,
      )
    },
    // Fields may be left out, but an empty list is refused, as the length must be 1 to 4. Just the
    // form of the IDs is checked, up to 120 characters each; they are not looked up.
    fields: ({ fields }: JsonObject) =>
      ensure(
        fields === undefined ||
          (Array.isArray(fields) &&
            fields.length >= 1 &&
            fields.length <= 4 &&
            fields.every((field) => plainText(field, 120))),
        `${noun} draws up to four fields, named by field ID.`,
      ),
  }
}

function checkNoteDocks(contributes: JsonObject): void {
  if (contributes.noteDocks === undefined) return
  const { where, fields } = noteViews('A note dock', contributes)
  checkFamily(
    contributes.noteDocks,
    {
      least: 1,
      most: 2,
      count: 'A plugin supports up to two note docks.',
      invalid: 'Invalid or duplicate note dock.',
      keys: ['id', 'view', 'on', 'place', 'fields'],
    },
    (dock) => {
      where(dock)
      // Place is required for a dock. It is checked between the shared rules, so an entry with
      // several faults hears of its view first and its fields last.
      ensure(isOneOf(['start', 'fill'], dock.place), 'A note dock starts the row or fills it.')
      fields(dock)
    },
  )
}

/**
 * Sections follow the rules of docks without a place, which is a foreign field here.
 */
function checkNoteSections(contributes: JsonObject): void {
  if (contributes.noteSections === undefined) return
  const { where, fields } = noteViews('A note section', contributes)
  checkFamily(
    contributes.noteSections,
    {
      least: 1,
      most: 2,
      count: 'A plugin supports up to two note sections.',
      invalid: 'Invalid or duplicate note section.',
      keys: ['id', 'view', 'on', 'fields'],
    },
    (section) => {
      where(section)
      fields(section)
    },
  )
}

/**
 * Read by the checks of menus and Home sections, after checkCommands has passed the list. Before
 * that, a command without an ID would put undefined in the result and match an action that names
 * no command.
 */
const commandIds = ({ commands }: JsonObject) => jsonObjects(commands).map(({ id }) => id)

function checkMenus(contributes: JsonObject): void {
  if (contributes.menus === undefined) return
  const commands = commandIds(contributes)
  checkFamily(
    contributes.menus,
    {
      least: 1,
      most: 4,
      count: 'A plugin adds up to four menu actions.',
      invalid: 'Invalid or duplicate menu action.',
      keys: ['id', 'place', 'command', 'title', 'icon'],
    },
    ({ place, command, title, icon }) => {
      ensure(place === 'event', 'Menu actions go in a known menu: event.')
      ensure(
        commands.includes(command),
        "A menu action runs one of the plugin's declared commands.",
      )
      // Unlike the other families, a menu action names its icon instead of drawing it: "calendar"
      // passes and an object with a path does not. The name is checked for its form and not looked
      // up.
      ensure(
        plainText(title, 40) &&
          (icon === undefined || (typeof icon === 'string' && /^[a-z0-9-]{1,40}$/.test(icon))),
        'A menu action needs a title of up to 40 characters, and its icon a Zarvo icon name.',
      )
    },
  )
}

/** What the sections of Home list, with the permission that it needs. */
const HOME_SOURCES = { tasks: 'tasks', events: 'calendar', agents: 'agents' } as const

function checkHomeSections(contributes: JsonObject, permissions: readonly Permission[]): void {
  if (contributes.homeSections === undefined) return
  const { isView, isDialog } = surfacesOf(contributes)
  const commands = commandIds(contributes)
  // Object.keys returns plain strings to the compiler. The cast lets the check of the source
  // narrow it to a key of HOME_SOURCES for the lookup below.
  const sources = Object.keys(HOME_SOURCES) as (keyof typeof HOME_SOURCES)[]
  checkFamily(
    contributes.homeSections,
    {
      least: 1,
      most: 2,
      count: 'A plugin supports up to two Home sections.',
      needs: titled(40),
      invalid: 'Invalid or duplicate Home section.',
      keys: ['id', 'title', 'icon', 'items', 'create'],
    },
    ({ icon, items, create }) => {
      checkIcon(icon, 'Home sections require an outline SVG path icon.')
      const { source, view } = fieldsOf(items)
      // This has to come before the lookup in HOME_SOURCES, where an unknown source would find
      // nothing and one such as "toString" would find an inherited function.
      ensure(isOneOf(sources, source), 'Home section items list tasks, events or agents.')
      // The source and its permission can differ in name: events need the calendar permission.
      const needed = HOME_SOURCES[source]
      ensure(
        permissions.includes(needed),
        `Home section items that list ${source} require the ${needed} permission.`,
      )
      // Rows of tasks name the view that they open; for events and agents a view is a foreign
      // field.
      keys(items, source === 'tasks' ? ['source', 'view'] : ['source'])
      // The sidebar view of an activity is accepted here, where isDocked would refuse it; a dialog
      // is not.
      ensure(
        source !== 'tasks' || (isView(view) && !isDialog(view)),
        'Home section rows open a declared docked view.',
      )
      // Nothing but the optional create action is left to check, so a new rule for the other
      // fields belongs above this line.
      if (create === undefined) return
      ensure(
        jsonObject(create) && plainText(create.title, 40) && commands.includes(create.command),
        'A Home section create action runs a declared command.',
      )
      keys(create, ['title', 'command'])
    },
  )
}

function checkThemes({ themes }: JsonObject): void {
  if (themes === undefined) return
  checkFamily(
    themes,
    {
      most: 16,
      count: 'A plugin supports up to sixteen themes.',
      needs: titled(),
      invalid: 'Invalid or duplicate theme.',
      keys: ['id', 'title', 'colorScheme', 'tokens', 'agentThemes'],
    },
    ({ colorScheme, tokens, agentThemes }) => {
      ensure(
        isOneOf(['light', 'dark'], colorScheme),
        'Themes require a light or dark color scheme.',
      )
      // Tokens and agent themes are checked by functions that bring their own sentences. Nothing
      // is kept of what they return, so they matter here for what they refuse.
      validateThemeTokens(tokens)
      parseAgentThemes(agentThemes)
    },
  )
}

function checkCards(contributes: JsonObject, permissions: readonly Permission[]): void {
  if (contributes.cards === undefined) return
  const { isView } = surfacesOf(contributes)
  // Asked before the list is looked at, so even an empty list of cards needs the permission. It is
  // compared under its present name: a manifest that says workspace:read must have had it replaced
  // by the time it comes here.
  ensure(
    permissions.includes('daemon:folder:read'),
    'File-backed cards require daemon:folder:read.',
  )
  checkFamily(
    contributes.cards,
    {
      most: 16,
      count: 'A plugin supports up to sixteen card renderers.',
      needs: ({ title, view }) => plainText(title) && isView(view),
      invalid: 'Cards require unique IDs, titles and a declared view.',
      keys: ['id', 'title', 'view', 'match', 'filePreview'],
    },
    ({ filePreview, match }) => {
      ensure(
        filePreview === undefined || typeof filePreview === 'boolean',
        'filePreview must be a boolean.',
      )
      // A card may leave match out, and pluginCardMatches then answers false for whatever file it
      // is asked about.
      if (match === undefined) return
      ensure(jsonObject(match), 'Invalid card file match.')
      const { extensions, contentIncludes } = keys(match, ['extensions', 'contentIncludes'])
      // Once match is there, its extensions are required, because pluginCardMatches reads the list
      // without a test. The text to look for is an optional further condition of up to 128
      // characters.
      ensure(
        fileExtensions(extensions) &&
          (contentIncludes === undefined || plainText(contentIncludes, 128)),
        'Invalid card file match.',
      )
    },
  )
}

function checkViewers(contributes: JsonObject): void {
  const { fileViewers, webLinkViewers } = contributes
  const { isView, isDialog } = surfacesOf(contributes)
  if (fileViewers !== undefined) {
    checkFamily(
      fileViewers,
      {
        most: 8,
        count: 'A plugin supports up to eight file viewers.',
        // A dialog passes as a declared view here and is refused by checkDialogPlaces.
        needs: ({ title, view }) => plainText(title) && isView(view),
        invalid: 'File viewers require unique IDs, titles and a declared view.',
        keys: ['id', 'title', 'view', 'extensions'],
      },
      ({ extensions }) => ensure(fileExtensions(extensions), 'Invalid file viewer extensions.'),
    )
  }
  if (webLinkViewers !== undefined) {
    // Least and most are both 1, so a plugin without such a viewer leaves the family out instead
    // of giving an empty list. The conditions in needs cover the entry, so no further check
    // follows.
    checkFamily(webLinkViewers, {
      least: 1,
      most: 1,
      count: 'A plugin supports one web link viewer.',
      // Dialogs are refused on the spot, as checkDialogPlaces does not look at this family.
      needs: ({ title, view }) => plainText(title) && isView(view) && !isDialog(view),
      invalid: 'A web link viewer has an ID, a title and a declared view that is not a dialog.',
      keys: ['id', 'title', 'view'],
    })
  }
}

/** No family that stands in the window itself can show a dialog. */
export function checkDialogPlaces(contributes: JsonObject): void {
  // checkContributions does not call this, so whoever validates a manifest has to call both.
  // Without it, a dialog would pass as the view of an activity, a settings page, a card or a file
  // viewer.
  const { isDialog } = surfacesOf(contributes)
  const { activities, settings, cards, fileViewers } = contributes
  // Families that are absent add nothing to the joined list, so one sentence can cover the four.
  ensure(
    ![activities, settings, cards, fileViewers]
      .flatMap(jsonObjects)
      .some(({ view }) => isDialog(view)),
    'Dialog views cannot be activity sidebars, Settings pages, cards or file viewers.',
  )
}
