/**
 * The cloud's records, methods and rules, shared by the window and the cloud itself. Code that needs
 * none of the records imports the file it wants, and leaves the object mapping out.
 */

export * from './account.ts'
export * from './challenge.ts'
export * from './controller.ts'
export * from './devices.ts'
export * from './enrolment.ts'
export * from './environments.ts'
export * from './headers.ts'
export * from './ids.ts'
export * from './notification-settings.ts'
export * from './notifications.ts'
export * from './phone.ts'
export * from './profile.ts'
export * from './search.ts'
export * from './sync-limits.ts'
export * from './web-links.ts'
export * from './workspace-names.ts'
export * from './workspaces.ts'
