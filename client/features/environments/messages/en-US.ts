/** The English texts of this device's execution environment. */

export const english = {
  status: {
    unobserved: 'Execution on this device has not been observed.',
    unreachable: 'The execution endpoint on this device is unavailable.',
    disconnected: 'Connect this device to use its agents and terminals.',
    otherEndpoint:
      'The original attached endpoint is unavailable. Its bindings have been retained.',
    connecting: 'Connecting the execution runtime on this device…',
    recovering: 'Reconnecting to this device…',
    stages: {
      checking: 'Checking the connection…',
      connecting: 'Connecting to this device…',
      preparing: 'Starting agents and terminals…',
    },
    foreignResource: 'This resource belongs to its original endpoint.',
    unverified: 'Execution availability has not been verified.',
  },
  navigation: {
    local: 'This device',
    otherEndpoint: 'Other endpoint',
    connectFirst: 'Connect this device before opening its agents and terminals.',
    deadline:
      'Execution on this device didn’t finish connecting within 60 seconds. It may still be starting; check again before retrying.',
  },
  connection: {
    steps: {
      checking: 'Checking connection',
      connecting: 'Connecting to this device',
      preparing: 'Starting agents and terminals',
    },
    updateRequired: 'Update required',
    reviewExplanation:
      'Execution on this device was started by a different Zarvo version. Review what a restart affects before continuing.',
    reviewRestart: 'Review restart',
    reconnecting: 'Reconnecting…',
    connecting: 'Connecting…',
    recoveringExplanation:
      'The connection to this device was interrupted. Zarvo is reattaching to the same running execution for up to 30 seconds; it never starts replacement terminals or agents.',
    slowStart:
      'Execution on this device is taking longer than usual to start. Zarvo keeps waiting for up to a minute.',
    slow: 'This is taking longer than usual. Zarvo keeps waiting for up to a minute.',
    connected: 'Connected',
    environmentConnectedExplanation: 'This device is running your agents and terminals.',
    disconnected: 'Disconnected',
    disconnectedDesktop:
      'This device is disconnected. Zarvo stays disconnected until you connect it again; your Desk and its content are unaffected.',
    disconnectedBrowser:
      'This browser can reach execution on this device through its bridge. Connecting starts or attaches it.',
    connectLocal: 'Reconnect',
    unavailable: 'Unavailable',
    checkAgain: 'Check again',
    retry: 'Retry',
    bridgeUnavailable:
      'This browser has no authorized local bridge, so it can’t reach execution on this device. Notes & Files keep working.',
    browserSetup: {
      open: 'Start Zarvo in a terminal on this device and open the address that it prints.',
      pairing:
        'Opening the desktop app does not pair this browser; the bridge must serve this page.',
      afterwards: 'Then choose Check again.',
    },
    stopped: 'Stopped',
    stoppedExplanation:
      'Execution isn’t running on this device. Starting it runs Zarvo’s execution service; existing terminals and agents that stopped are not resumed automatically.',
    startLocal: 'Start execution',
    unreachable: 'Execution on this device is running but not responding.',
    notAuthorized: 'Not authorized',
    unauthorizedDesktop:
      'Execution on this device rejected this window’s credential. Restart Zarvo to obtain a fresh one.',
    unauthorizedBrowser:
      'The local bridge rejected this page’s credential. Reload this page from the bridge to obtain a fresh one.',
    needsConfirmation: 'Needs confirmation',
    identityMismatch:
      'The server on this device no longer matches your saved connection. You can use it for new sessions. Existing agents, terminals and folders stay linked to their original server.',
    useThisServer: 'Use this server',
    incompatible:
      'Execution on this device was started by a different Zarvo version. Update Zarvo or restart execution from the version that started it.',
    timeout:
      'Execution on this device didn’t finish connecting within a minute. It may still be starting, so Zarvo checks again before another start.',
    // The reason is put in as it comes, after the colon, and nothing follows it: no full stop is
    // added, so the reason brings its own punctuation. With 'No shell was found.' the text reads
    // "This device is reachable, but its agents and terminals couldn’t start: No shell was found."
    // An empty reason would leave the sentence hanging after the colon and a space.
    workAttachment: (reason: string) =>
      `This device is reachable, but its agents and terminals couldn’t start: ${reason}`,
    notConnected: 'Not connected',
    notConnectedExplanation:
      'This device is available. Connect it to use its agents and terminals.',
  },
  statusControl: {
    name: 'This device',
    // The parameter hides the property of the same name, so inside the template it is the string
    // passed in, and nothing calls itself. The label lands in the middle of the text and a full
    // stop follows it, so a short state without closing punctuation fits best: 'Connected' gives
    // "This device: Connected. Show connection details". The words around it are already in this
    // language, so the label must come from the same set of texts to avoid a mixed sentence.
    label: (label: string) => `This device: ${label}. Show connection details`,
    // Joins a short state and its longer explanation: 'Stopped' with 'Execution isn’t running on
    // this device.' gives "Stopped · Execution isn’t running on this device." Both parameters are
    // strings, so swapping them passes the type check and only shows in the result. The separator
    // is written whatever the arguments are, so an empty explanation leaves a dangling dot. The
    // parameter types are spelled out here because the Portuguese texts take theirs from this
    // object.
    title: (label: string, explanation: string) => `${label} · ${explanation}`,
  },
}
