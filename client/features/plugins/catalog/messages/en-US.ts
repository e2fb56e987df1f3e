/** Sentences about access stand in the order in which they show. */
export const english = {
  actionFailed: 'Plugin action failed.',
  tooLarge: 'Plugin package exceeds 8 MiB.',
  community: {
    title: 'Community plugins',
    browse: 'Browse plugins',
    browseAbout: 'Find plugins to add tools and themes to Zarvo.',
    browseButton: 'Browse',
    file: 'Install from file',
    fileAbout:
      'Install a .zarvo-plugin.json package. Installs and updates stay off until you turn them on.',
    fileButton: 'Choose file',
    installed: 'Installed plugins',
    search: 'Search installed plugins',
    none: 'No community plugins installed. Browse plugins or install one from a file.',
    noMatch: 'No installed plugins match.',
  },
  core: {
    title: 'Core plugins',
    search: 'Search core plugins',
    noMatch: 'No core plugins match.',
  },
  row: {
    // Rows use the short form, such as v1.2.0; the details spell the word out.
    version: (version: string) => `v${version}`,
    stopped: 'Stopped after an error. Details shows what happened.',
    // The problem is followed directly by another sentence, so it has to bring its own full stop.
    unloadable: (problem: string) =>
      `Can’t load in this version of Zarvo: ${problem} Uninstalling it keeps its data.`,
    // The plugin's name tells apart controls that would otherwise read the same on every row.
    settings: (plugin: string) => `${plugin} settings`,
    more: (plugin: string) => `More options for ${plugin}`,
    open: (view: string) => `Open ${view}`,
    use: (theme: string) => `Use ${theme}`,
    reload: 'Reload',
    details: 'Details',
    uninstall: 'Uninstall',
  },
  details: {
    label: (plugin: string) => `${plugin} details`,
    core: 'Core plugin · ships with Zarvo',
    version: (version: string) => `Version ${version}`,
    access: 'Access',
    // Only exactly 1 takes the singular; 0 gives 'Diagnostics (0 messages)'.
    diagnostics: (count: number) =>
      count === 1 ? 'Diagnostics (1 message)' : `Diagnostics (${count} messages)`,
    close: 'Close',
  },
  enable: {
    // The about text below starts with a space and a verb, because it reads on from a name placed
    // in front of it. The one for uninstalling does the same.
    title: (plugin: string) => `Enable ${plugin}`,
    about: ' gets this access while it’s on.',
    confirm: 'Enable',
  },
  uninstall: {
    title: 'Uninstall plugin',
    about:
      ' is removed from Zarvo on this device. Its data stays, so installing it again picks up where it left off.',
    confirm: 'Uninstall',
  },
  browse: {
    title: 'Community plugins',
    close: 'Close',
    edge: 'Plugin list',
    search: 'Search plugins',
    // The reason ends the sentence and no full stop is added after it.
    failed: (reason: string) => `Plugins didn’t load: ${reason}`,
    loading: 'Loading plugins…',
    // The count arrives as text, so the choice between singular and plural comes separately as
    // isOne. When that is true, count isn't used.
    count: (count: string, isOne: boolean) => (isOne ? '1 plugin' : `${count} plugins`),
    noMatch: 'No plugins match.',
    installed: 'Installed',
    install: 'Install',
    update: (version: string) => `Update to ${version}`,
    enable: 'Enable',
    enabled: 'Enabled',
    staysOff: 'Installed plugins stay off until you enable them.',
  },
  access: {
    // An empty list of permissions joins to an empty string, which shows as 'none'. The runtime is
    // one of the three fragments below, as in 'API access: storage, process · sandbox network
    // disabled'.
    api: (permissions: string, runtime: string) =>
      `API access: ${permissions || 'none'} · ${runtime}`,
    themesOnly: 'declarative themes · no executable code',
    bundled: 'bundled with Zarvo · network as below',
    offline: 'sandbox network disabled',
    // The scheme comes without its colon. The result is a fragment that goes into the list of
    // sources in the network sentence.
    anyServer: (scheme: string) => `any ${scheme} server`,
    network: (sources: string) =>
      `Network: its worker connects to ${sources}. Its views stay network-blocked. Only plugins bundled with Zarvo can connect.`,
    // Programs are the names from the manifest, joined with commas, as in 'kubectl, helm'.
    executables: (programs: string) =>
      `Host execution: ${programs}. Enabling grants these tools access as your host OS user, including their credentials and network access.`,
    // Types are the titles of the plugin's own resource types, already joined.
    content: (types: string) =>
      `Desk content: ${types}. Saved in each Desk with its audience, revisions and trash; disabling or uninstalling keeps it.`,
    // Names only the types that the plugin searches itself, so the list can be shorter than the
    // one in the content sentence.
    mentionSearch: (types: string) =>
      `Searches as you mention: ${types}. What you type after @ in a Desk's notes, chats and descriptions goes to the plugin, which lists what it finds; choosing one links it to that Desk.`,
    // Has no full stop on purpose: toolsWrite may follow and opens with a semicolon, then
    // contentAccess adds the stop. The other tools texts open with a space because they come after
    // it. Keep that punctuation when rewording any of them.
    tools: (tools: string) => `Agent tools: ${tools}. Your agents can call them`,
    toolsWrite: "; writes reach only this plugin's content that you can edit",
    toolsCustom: ' Custom tools run in an isolated sandbox without network, files or timers.',
    toolsExecute:
      " Some run on the agent's server: they start a headless browser for the agent and open the Desk's dev apps and HTML files in it.",
    toolsDocs: " docs:read lets them read the Desk's Notes & Files.",
    // The api part is either empty or the clause from connectionApi, and stands before the full
    // stop. The verb depends on writes, so the sentence stays true for a connection that only
    // reads.
    connection: (service: string, writes: boolean, api: string) =>
      `Uses your ${service} connection, as you: ${writes ? 'reads and changes' : 'reads'} what its tools offer${api}. Zarvo makes each call and keeps the sign-in.`,
    // Opens with a comma because it continues the connection sentence. GitHub without write gives
    // ', and calls the GitHub API with everything your sign-in allows (reads only)'.
    connectionApi: (service: string, writes: boolean) =>
      `, and calls the ${service} API with everything your sign-in allows${writes ? '' : ' (reads only)'}`,
    // Extensions arrive with their dots, as in '.csv, .tsv'.
    fileViewers: (extensions: string) =>
      `File viewers: ${extensions} in Notes & Files. A viewer reads only the file you open, read-only.`,
    calendarSync:
      'Calendar sync: connects your calendar accounts (Google Calendar) in Zarvo’s own sign-in and keeps the calendars you choose in step with your Desks on this device. The plugin never sees your sign-in.',
    search:
      'Search: finds notes, tasks, events and records in every Desk. Zarvo runs the search and shows the plugin titles and short snippets of what matches, never whole documents.',
    bases:
      'Bases: lists, reads and changes your bases, their Ruzavures and their records, wherever you can open or edit them.',
    agentsWeb:
      'Web research: when your own agent writes for this plugin, it may search the web and read pages, and use no other tools. Searches go through your agent and its provider.',
    commands:
      'Commands: lists and runs Zarvo’s own actions and every enabled plugin’s commands and activities, as if you chose them.',
    // Each command comes with its shortcut in brackets, as in 'Find (Ctrl/⌘+K)'.
    keybindings: (commands: string) => `Shortcuts: ${commands}, anywhere in the window.`,
    // The write clause opens with a semicolon and sits inside the first sentence, so one text
    // serves both levels. The last sentence holds for either.
    relations: (writes: boolean) =>
      `Links and relations: reads the links and relations of content you can read, and which resource is open${writes ? '; adds and removes relations and your relation types as you' : ''}. Relations never change who can see content.`,
    // Here too writes only inserts a clause before the first full stop; what is said about reading
    // and about who can see content stays the same.
    comments: (writes: boolean) =>
      `Comments: reads the comments on shared notes, canvases, files and web links you can read, which one is open, and your workspace's members with whether each can read it${writes ? '; writes, resolves, edits, deletes and reacts to comments as you, and can ask Zarvo to offer sharing with someone you mention' : ''}. Comments never change who can see content: only you can, in Zarvo's own dialog.`,
    // Each type shows both directions, as in 'blocks / blocked by'.
    predicates: (types: string) =>
      `Relation types: ${types}. Disabling the plugin keeps relations that use them.`,
    works:
      "Desks: lists your active Desks' names and can show one in the window. It reads no Desk content by itself.",
    // The parts are joined without a separator, so the middle one supplies ', and ' only when both
    // halves show. With saves alone the text goes straight from 'Web links: ' to 'offers Save to
    // Desk'. pluginAccess asks for it only when at least one of the two is true.
    webLinks: (shows: boolean, saves: boolean) =>
      [
        'Web links: ',
        shows ? 'shows the web links in your Desks in their own tabs' : '',
        shows && saves ? ', and ' : '',
        saves
          ? "offers Save to Desk, which asks you in Zarvo's own dialog where to keep a page"
          : '',
        '.',
      ].join(''),
    webLinkPreviews:
      'Link previews: shows the title and picture of web addresses it displays, which Zarvo cloud reads without signing in to the site.',
    personName: 'Your name: reads the name on your Zarvo account, to greet you.',
    dictation: 'Dictation: uses your microphone to turn what you say into text while you dictate.',
    agentBrowsers:
      'Agent browser access: lists the headless browsers of agents Zarvo started, shows their pages, and lets you take one over or stop it.',
    browser:
      "Browser access: opens HTTP(S) pages and reads their navigation URL and title in isolated surfaces. Website sessions stay in this plugin's desktop browser profile.",
    // For the theme Midnight with two agents: 'Midnight agent themes: opencode, claude-code · next
    // launch'.
    agentThemes: (theme: string, agents: string) =>
      `${theme} agent themes: ${agents} · next launch`,
  },
}
