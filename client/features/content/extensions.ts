/** What the application lends to the content's own pages. Without it they do without. */
import type { Component, InjectionKey } from 'vue'

export interface ContentExtensions {
  /** What plugins show within a note's page. */
  noteSection?: Component
  /** The bar of plugins' tools below a note's text. It says how much room it covers there. */
  noteDock?: Component
}

export const contentExtensionsKey: InjectionKey<ContentExtensions> = Symbol('content-extensions')
