/** Plugins in the window, and the activity bar that their activities share with the window's own. */
export * from './views/index.ts'
