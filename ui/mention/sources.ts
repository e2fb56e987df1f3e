/** What the window knows of mentioned things: icons of files, and kinds and icons of content. */
import { hasInjectionContext, inject, provide, type App, type InjectionKey, type Plugin } from 'vue'
import type { PickedIconGlyph } from '../icons/index.ts'

export interface FileIconSource {
  /** `known` when the icon was chosen by the name; otherwise it is the one for any file. */
  get: (name: string) => { src: string; known: boolean }
  /** Calls back when answers may have changed; returns a function that stops it. */
  onChange: (listener: () => void) => () => void
}

/** Every answer is for a mention's link, and nothing for content that the window does not hold. */
export interface MentionKindSource {
  get: (href: string) => string | undefined
  /** The icon of a web link's site. */
  image?: (href: string) => string | undefined
  agent?: (href: string) => { glyph: string; color: string } | undefined
  /** The icon that was picked for the content. */
  picked?: (href: string) => PickedIconGlyph | undefined
  onChange: (listener: () => void) => () => void
}

export const FILE_ICONS_KEY: InjectionKey<FileIconSource> = Symbol('zarvo-file-icons')
export const MENTION_KINDS_KEY: InjectionKey<MentionKindSource> = Symbol('zarvo-mention-kinds')

export function fileIconsPlugin(source: FileIconSource): Plugin {
  return { install: (app: App) => app.provide(FILE_ICONS_KEY, source) }
}

export function useFileIcons(): FileIconSource | undefined {
  return hasInjectionContext() ? inject(FILE_ICONS_KEY, undefined) : undefined
}

/** Provides the source to everything below the calling component. */
export function provideMentionKinds(source: MentionKindSource): void {
  provide(MENTION_KINDS_KEY, source)
}

export function useMentionKinds(): MentionKindSource | undefined {
  return hasInjectionContext() ? inject(MENTION_KINDS_KEY, undefined) : undefined
}
