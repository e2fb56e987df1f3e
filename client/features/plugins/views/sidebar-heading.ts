/** Where the content of a sidebar puts its own actions. */
import type { InjectionKey, ShallowRef } from 'vue'

export const sidebarHeadingKey: InjectionKey<Readonly<ShallowRef<HTMLElement | null>>> =
  Symbol('sidebar-heading')
