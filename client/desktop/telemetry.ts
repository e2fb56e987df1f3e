const OFF = ['0', 'false', 'off']

/** Whether the person's environment switches usage reports off, by either common variable. */
export function telemetryMode(environment: NodeJS.ProcessEnv): 'default' | 'off' {
  const read = (name: string) => environment[name]?.trim().toLowerCase()
  const doNotTrack = read('DO_NOT_TRACK')
  if (doNotTrack && doNotTrack !== '0' && doNotTrack !== 'false') return 'off'
  return OFF.includes(read('ZARVO_TELEMETRY') ?? '') ? 'off' : 'default'
}
