/*
 * Checks how a new Desk's files are taken or refused by size, and how the message follows.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { useAttachments } from './attachments.ts'

const MIB = 1024 * 1024
const file = (name: string, size: number) => new File([new Uint8Array(size)], name)

test('a new Desk takes as many files as fit into its request, and says which did not', async () => {
  const error = ref('')
  const { attachments, reading, attach, remove } = useAttachments(() => 0, error)
  const names = () => attachments.value.map(({ title }) => title)
  // File b would bring the sum to 18 MiB and is refused, yet the single byte of c after it still
  // fits.
  const attaching = attach([file('a', 9 * MIB), file('b', 9 * MIB), file('c', 1)])
  // Files count as being read before attach is awaited.
  expect(reading.value).toBe(3)
  await attaching
  expect([names(), reading.value]).toEqual([['a', 'c'], 0])
  expect(error.value).toMatch(/^b does not fit\./)

  await attach([file('d', 20 * MIB)])
  expect([names(), error.value]).toEqual([['a', 'c'], 'd: Choose a file up to 16 MiB.'])
  // Removing a file also clears the message about d.
  remove(attachments.value[0]!.key)
  expect([names(), error.value]).toEqual([['c'], ''])
})
