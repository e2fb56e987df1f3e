/** What the person typed to serve Zarvo to browsers, where a script ran this program for them. */
export function commandOf({ ZARVO_WEB_COMMAND: command }: NodeJS.ProcessEnv): string {
  return command || 'zarvo web'
}
