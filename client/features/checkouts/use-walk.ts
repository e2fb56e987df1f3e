/** The person's way through the changes: from file to file and hunk to hunk, by keys or by scrolling. */
import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import type { ListedFile } from './use-changes.ts'

export interface FileView {
  reveal: (hunk?: number) => Promise<boolean>
  leave: () => void
  count: () => number
}

/** How far below the upper edge a file, and a hunk, may begin and be the one that is read. */
const FILE_EDGE = 48
const HUNK_EDGE = 90

export type Walk = ReturnType<typeof useWalk>

export function useWalk(files: () => readonly ListedFile[], stream: () => HTMLElement | null) {
  const selected = ref('')
  const hunk = ref(-1)
  /** The place of a file that has to be in the page, however far away it is. */
  const wanted = shallowRef(-1)
  const views = new Map<string, FileView>()
  let epoch = 0
  let isMoving = false
  let frame = 0
  /** Where a move left the stream: near its end the chosen file does not reach the upper edge. */
  let restingAt: number | undefined

  const position = computed(() => files().findIndex(({ key }) => key === selected.value))

  function select(key = '', index = -1): void {
    if (key !== selected.value) views.get(selected.value)?.leave()
    selected.value = key
    hunk.value = index
  }
  function arrive(): void {
    restingAt = stream()?.scrollTop
    stream()?.focus({ preventScroll: true })
  }

  async function viewAt(place: number): Promise<FileView | undefined> {
    wanted.value = place
    await nextTick()
    return views.get(files()[place]?.key ?? '')
  }

  async function jump(key: string): Promise<void> {
    const own = ++epoch
    isMoving = true
    select(key)
    const view = await viewAt(position.value)
    if (epoch === own) await view?.reveal()
    if (epoch !== own) return
    isMoving = false
    arrive()
  }

  async function moveHunk(direction: 1 | -1): Promise<void> {
    if (isMoving || files().length === 0) return
    const own = ++epoch
    isMoving = true
    let place = Math.max(0, position.value)
    let aim = hunk.value + direction
    if (direction < 0 && hunk.value <= 0) {
      place -= 1
      aim = -1
    }
    try {
      for (; place >= 0 && place < files().length; place += direction) {
        // Each file has to be read before it tells whether there is such a hunk.
        // oxlint-disable-next-line no-await-in-loop
        const view = await viewAt(place)
        // oxlint-disable-next-line no-await-in-loop
        const isThere = epoch === own && (await view?.reveal(aim))
        if (epoch !== own) return
        if (isThere && view) {
          select(files()[place]?.key, aim < 0 ? view.count() - 1 : aim)
          arrive()
          return
        }
        aim = direction > 0 ? 0 : -1
      }
    } finally {
      if (epoch === own) isMoving = false
    }
  }

  /** The file and the hunk at the upper edge are those that the person reads. */
  function follow(): void {
    const container = stream()
    if (isMoving || !container || container.scrollTop === restingAt) return
    restingAt = undefined
    const { top } = container.getBoundingClientRect()
    const isAbove = (edge: number) => (element: Element) =>
      element.getBoundingClientRect().top - top <= edge
    const drawn = [...container.querySelectorAll<HTMLElement>('[data-key]')]
    const current = drawn.findLast(isAbove(FILE_EDGE)) ?? drawn[0]
    if (!current) return
    const hunks = [...current.querySelectorAll<HTMLElement>('[data-hunk]')]
    const read = hunks.findLast(isAbove(HUNK_EDGE))
    select(current.dataset['key'], Number(read?.dataset['hunk'] ?? -1))
  }

  watch(files, (now) => {
    if (!now.some(({ key }) => key === selected.value)) select(now[0]?.key)
  })

  return {
    selected,
    position,
    wanted,
    jump,
    moveHunk,
    register(key: string, view: unknown): void {
      if (view) views.set(key, view as FileView)
      else views.delete(key)
    },
    scrolled(): void {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(follow)
    },
    step(direction: 1 | -1): void {
      const last = files().length - 1
      const place = Math.min(last, Math.max(0, position.value + direction))
      const next = files()[place]
      if (next) void jump(next.key)
    },
    /** Whatever is under way ends without an effect. */
    stop(): void {
      epoch += 1
      isMoving = false
      cancelAnimationFrame(frame)
    },
    restart(): void {
      select(files()[0]?.key)
      stream()?.scrollTo({ top: 0 })
    },
  }
}
