/** The English texts of the screens about this device. */

const counted = (one: string, many: string) => (count: number) =>
  count === 1 ? `1 ${one}` : `${count} ${many}`

/**
 * The inferred type of this object is what the Portuguese texts are checked against, so a renamed
 * key has to be renamed there too. The counted entries are functions: terminals(1) gives "1
 * running terminal" and terminals(0) gives "0 running terminals", as only exactly 1 takes the
 * singular. In restartWarning the space that ends the first part and the full stop that begins the
 * second belong to the sentence once the scope stands between them.
 */
export const english = {
  panel: {
    label: 'Connection to this device',
    heading: 'This device',
    disconnect: 'Disconnect',
    close: 'Close connection details',
    closeTitle: 'Close',
    progress: 'Connection progress',
    inProgress: 'In progress',
    stepStatus: { done: 'done', active: 'in progress', pending: 'pending' },
    setup: 'Browser setup',
    review: 'Restart review',
    restartTitle: 'Restart execution on this device?',
    terminals: counted('running terminal', 'running terminals'),
    clients: counted('attached client', 'attached clients'),
    operations: counted('operation in progress', 'operations in progress'),
    unknownActivity:
      'Execution on this device can’t report its activity, so what is running is unknown.',
    /** What comes before and after the scope, which stands out. */
    restartWarning: {
      before: 'Restarting stops daemon-owned agents and terminals across ',
      after:
        '. They are not resumed automatically, and nothing claims they survived. Your Desk content and unsaved editor drafts are kept.',
    },
    restartScope: 'all Desks and attached clients',
    restart: 'Restart execution',
    cancel: 'Cancel',
    details: 'Technical details',
    state: 'State',
    cause: 'Cause',
    stage: 'Stage',
    elapsed: 'Elapsed',
    // Takes text, not a number, so rounding and the decimal sign are up to the caller: '2.5' gives
    // "2.5 s".
    seconds: (seconds: string) => `${seconds} s`,
    daemon: 'Daemon',
    notReachable: 'not reachable',
    endpoint: 'Endpoint',
    reason: 'Reason',
    attempts: 'Recent attempts (kept on this device only)',
  },
  mainbar: {
    moreOptions: 'More options',
    options: (name: string) => `${name} options`,
    details: 'Connection details',
    disconnect: 'Disconnect',
  },
  files: {
    title: (server: string) => `Files on ${server}`,
    agentsFolder: 'Agents folder',
    home: 'Home folder',
    loading: 'Loading…',
    truncated: 'This folder has more items than are listed here.',
    emptyFolder: 'Empty folder',
    // The name goes in unquoted and unshortened: 'src' gives "Options for src".
    folderOptions: (name: string) => `Options for ${name}`,
    openFolder: 'Open folder',
    newAgent: 'New AI Chat here',
    newTerminal: 'New terminal here',
    pin: 'Pin folder',
    unpin: 'Unpin',
    failed: 'Couldn’t read this server’s files.',
  },
}
