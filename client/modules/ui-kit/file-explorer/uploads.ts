/** Bringing files from the person's disk into a folder of the tree. */
import { useMessages } from '@zarvo/ui/messages'
import { onScopeDispose, ref } from 'vue'
import { errorMessage } from '../../errors/index.ts'
import { dataAddress } from '../../file-data/index.ts'
import { uiKitMessages } from '../messages/index.ts'
import type { ChangeContext } from './file-changes.ts'
import type { ExplorerRow } from './rows.ts'

/**
 * Files come in by two ways, `choose` followed by `takeChosen`, or `drop`, and both end in
 * `upload`. The `saving` flag is shared with the other changes of the tree, so one run at a time
 * holds it.
 */
export function useUploads(
  context: ChangeContext & {
    isNaming: () => boolean
    /** The platform's file chooser. */
    chooser: () => HTMLInputElement | null
  },
) {
  const { tree, saving } = context
  const texts = useMessages(uiKitMessages)
  /** One line for each file that failed in the last run. */
  const error = ref('')
  /** The folder under a drag of files. */
  const dropTarget = ref<string>()
  /** The folder for which files are being chosen. */
  let chosenFor: string | undefined
  let disposed = false
  onScopeDispose(() => (disposed = true))

  // Asked again by `upload` itself, since things may have changed while the file chooser was open.
  const canStart = () =>
    !context.busy() && !saving.value && !context.isNaming() && context.mutate() !== undefined

  async function upload(files: readonly File[], directory: string): Promise<void> {
    if (files.length === 0 || !canStart()) return
    const project = context.project()
    // `project` is fixed when the run begins. Comparing it with the current one tells whether the
    // explorer still shows the folder for which the files were meant.
    const isSameFolder = () => !disposed && context.project() === project
    /** A run ends once the explorer is gone, shows another folder or may only read it. */
    const mutation = () => (isSameFolder() ? context.mutate() : undefined)
    const failures: string[] = []
    let last: string | undefined
    saving.value = true
    tree.error.value = ''
    error.value = ''

    // Files go one after another. One that fails adds its line to `failures` and the loop goes on,
    // so of three files with a bad second one the first and third still arrive.
    for (const file of files) {
      if (!mutation()) break
      try {
        const data = await read(file)
        // Asked a second time because reading may take long, and the explorer can be gone or
        // read-only by then.
        const mutate = mutation()
        if (!mutate) break
        last = (await mutate({ action: 'upload', project, directory, name: file.name, data })).file
      } catch (failure) {
        failures.push(`${file.name}: ${errorMessage(failure)}`)
      }
    }

    // After a change of folder neither the tree nor the messages are touched, as they would
    // concern a folder no longer shown.
    if (isSameFolder()) {
      // `last` is the last file that succeeded, under the path from the answer. It stays undefined
      // when all failed, and then there is nothing new to list or go to.
      if (last !== undefined) {
        tree.expand(directory)
        await tree.refresh()
        await context.goOnFrom(last)
      }
      error.value = failures.join('\n')
    }
    // Outside the condition above, so that a run cut short by a change of folder gives the flag
    // back too.
    saving.value = false
  }

  /** The file in base64. */
  async function read(file: File): Promise<string> {
    try {
      const address = await dataAddress(file)
      // Only what follows the first comma is sent: `data:text/plain;base64,aGk=` becomes `aGk=`.
      return address.slice(address.indexOf(',') + 1)
    } catch (failure) {
      const { uploadCancelled, unreadable } = texts.value.explorer
      // An aborted read gets a text of its own; any other failure counts as unreadable. The
      // original error stays as `cause`.
      const isCancelled = failure instanceof DOMException && failure.name === 'AbortError'
      throw new Error(isCancelled ? uploadCancelled : unreadable, { cause: failure })
    }
  }

  function choose(directory: string): void {
    const chooser = context.chooser()
    if (!chooser || !canStart()) return
    chosenFor = directory
    // The same file can be chosen again.
    chooser.value = ''
    chooser.click()
  }

  function takeChosen(): void {
    const chooser = context.chooser()
    const directory = chosenFor
    if (!chooser || directory === undefined) return
    // Copied before `value` is cleared below, because clearing it empties the chooser's selection.
    const files = [...(chooser.files ?? [])]
    chosenFor = undefined
    chooser.value = ''
    void upload(files, directory)
  }

  /** Drags of rows and cards pass by: only files from outside the page are taken. */
  const bringsFiles = (event: DragEvent): event is DragEvent & { dataTransfer: DataTransfer } =>
    event.dataTransfer?.types.includes('Files') ?? false

  const takesFiles = (row: ExplorerRow) => row.kind === 'directory' && canStart()

  function dragOver(event: DragEvent, row: ExplorerRow): void {
    if (!bringsFiles(event)) return
    // Done for refused rows as well: otherwise the browser would handle the dropped file itself,
    // for instance by opening it in place of the page.
    event.preventDefault()
    event.stopPropagation()
    const isTaken = takesFiles(row)
    dropTarget.value = isTaken ? row.file : undefined
    event.dataTransfer.dropEffect = isTaken ? 'copy' : 'none'
  }

  function dragLeave(event: DragEvent): void {
    const row = event.currentTarget as Element
    // The event also fires when the pointer passes onto a child of the row, and the mark must stay
    // then.
    if (!(event.relatedTarget instanceof Node && row.contains(event.relatedTarget))) {
      dropTarget.value = undefined
    }
  }

  function drop(event: DragEvent, row: ExplorerRow): void {
    if (!bringsFiles(event)) return
    event.preventDefault()
    event.stopPropagation()
    dropTarget.value = undefined
    if (!takesFiles(row)) return
    const { items, files } = event.dataTransfer
    // A single folder among the items refuses the whole drop. The items are looked at before any
    // await, since the browser empties the drag's data once the event has been handled.
    if ([...items].some((item) => item.webkitGetAsEntry()?.isDirectory)) {
      error.value = texts.value.explorer.onlyFiles
      return
    }
    void upload([...files], row.file)
  }

  return { error, dropTarget, choose, takeChosen, dragOver, dragLeave, drop }
}
