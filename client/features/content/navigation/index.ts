export { createContentNavigation, type NavigationOptions } from './create.ts'
export type * from './surface.ts'
export { newContentId } from './state.ts'
