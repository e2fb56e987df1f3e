/**
 * What the local service, and any other server of the person, offers beside the content of Desks:
 * terminals, the browsers that agents drive, the tools of plugins and the services behind
 * connections.
 */

export * from './agent-browser-commands.ts'
export * from './agent-browsers.ts'
export * from './agent-tools.ts'
export * from './browser-channel.ts'
export * from './connection-services.ts'
export * from './terminals.ts'
