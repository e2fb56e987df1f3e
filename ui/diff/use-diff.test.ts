/*
 * Tests `useDiff` with reads that the test settles by hand, in whatever order it likes. `reader`
 * mounts a small component, since the composable hooks into unmounting, and hands out the
 * controls: `revision` makes a read stale, and `reads` holds one entry for each load that was
 * started. A test calls `load`, settles an entry, then awaits the promise before looking at the
 * state.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, nextTick, ref } from 'vue'
import { useDiff, type LoadedDiff } from './use-diff.ts'

interface Read {
  resolve(text: string): void
  reject(error: Error): void
}

/** A reader whose texts arrive when the test says so. */
function reader() {
  const revision = ref(1)
  const reads: Read[] = []
  const loaded = vi.fn()
  let diff!: LoadedDiff
  const component = defineComponent(() => {
    diff = useDiff({
      // The executor runs at once, so `reads` has grown by the time `diff.load()` returns.
      load: () => new Promise((resolve, reject) => reads.push({ resolve, reject })),
      revision: () => revision.value,
      language: () => 'text',
      loaded,
    })
    return () => null
  })
  const wrapper = mount(component)
  return { diff, revision, reads, loaded, wrapper }
}

const text = (line: string) => `@@ -0,0 +1 @@\n+${line}`
const shown = ({ diff }: LoadedDiff) => diff.value?.hunks[0]!.lines[0]!.text

test('keeps a late answer from replacing a newer one', async () => {
  const { diff, revision, reads, loaded } = reader()
  const first = diff.load()
  expect(diff.load()).toEqual(first)
  // The second call joined the read under way instead of starting its own.
  expect(reads).toHaveLength(1)
  // The watcher is synchronous, so the first read is already unwanted when the next `load` starts.
  revision.value = 2
  const second = diff.load()
  reads[1]!.resolve(text('new'))
  await second
  reads[0]!.resolve(text('old'))
  await first
  expect(shown(diff)).toBe('new')
  expect(loaded).toHaveBeenCalledOnce()
  // Revision 2 has been read, so this starts nothing.
  await diff.load()
  expect(reads).toHaveLength(2)
})

test('keeps what it shows while a revision brings nothing new, or fails', async () => {
  const { diff, revision, reads, loaded } = reader()
  void diff.load()
  reads[0]!.resolve(text('same'))
  await vi.waitUntil(() => shown(diff))
  const before = diff.diff.value
  revision.value = 2
  const again = diff.load()
  reads[1]!.resolve(text('same'))
  await again
  // Equal text is not parsed again: the very same object stays, though `loaded` is still told.
  expect(diff.diff.value).toBe(before)
  expect(loaded).toHaveBeenCalledTimes(2)

  revision.value = 3
  const failing = diff.load()
  reads[2]!.reject(new Error('Not today.'))
  await failing
  expect([diff.error.value, diff.isLoading.value, diff.diff.value]).toEqual([
    'Not today.',
    false,
    before,
  ])
  // The failed revision does not count as read, so a fourth read starts. The old error is cleared
  // before the first await, which is why nothing is awaited here.
  void diff.load()
  expect([diff.error.value, reads.length]).toEqual(['', 4])
})

test('forgets what arrives after it is gone', async () => {
  const { diff, reads, loaded, wrapper } = reader()
  const load = diff.load()
  // Unmounting makes the pending read stale, so its answer is dropped before `loaded` is reached.
  wrapper.unmount()
  reads[0]!.resolve(text('late'))
  await load
  await nextTick()
  expect(loaded).not.toHaveBeenCalled()
})
