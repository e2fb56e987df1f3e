/** What programs in a terminal are given beside the person's environment. */

/** What another terminal or shell says of itself, in which the service was started. */
const FOREIGN =
  /^(TMUX|TMUX_PANE|STY|WINDOW|WINDOWID|TERMCAP|COLUMNS|LINES|VTE_VERSION|TERM_PROGRAM_VERSION|TERM_SESSION_ID|SHLVL|OLDPWD)$/

export function terminalEnvironment(person: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const own = Object.entries(person).filter(([name]) => !FOREIGN.test(name))
  const { LC_ALL, LC_CTYPE, LANG } = person
  return {
    // Without a language, programs would take every letter beyond ASCII for rubbish.
    ...(!LC_ALL && !LC_CTYPE && !LANG && { LC_CTYPE: utf8 }),
    ...Object.fromEntries(own),
    COLORTERM: 'truecolor',
    TERM_PROGRAM: 'zarvo',
  }
}

const utf8 = process.platform === 'darwin' ? 'UTF-8' : 'C.UTF-8'
