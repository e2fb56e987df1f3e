/** What file editors and cards show, and what whoever holds the files does for them. */
import type { InjectionKey } from 'vue'

/** An open file as it was last read. */
export interface SourceFile {
  revision: string
  source?: string
  image?: {
    /** An address that an image element can load. */
    dataUrl: string
    bytes: number
  }
  /** The reader's mark for a text that is the source of something. */
  document?: unknown
}

/** A plugin's view that shows files of some kind. */
export interface FileViewer {
  pluginId: string
  viewId: string
  title: string
  context: object
}

/** The unsaved text of a file, with the revision that it was begun from. */
export interface SourceDraft {
  revision: string
  code: string
}

/** Files of one place, such as a folder's tab. Those that concern one file take its path. */
export interface FileEditorServices {
  homeProject(): string | undefined
  file(path: string): SourceFile | null
  draft(path: string): SourceDraft | undefined
  error(path: string): string | undefined
  /** Nothing can be edited or saved now. */
  readOnly(): boolean
  saving(path: string): boolean
  /** Opens and reads a file, unless it is open. */
  load(path: string): Promise<void>
  reload(path: string): Promise<void>
  edit(path: string, code: string): void
  save(path: string): Promise<void>
  discard(path: string): void
  /** An input method begins to write in the file, or ends. */
  composing(path: string, isComposing: boolean): void
  /** Shows a file in a view of its own. */
  open(path: string): Promise<void>
}

export const fileEditorsKey: InjectionKey<FileEditorServices> = Symbol('zarvo-file-editors')
