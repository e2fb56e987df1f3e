import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from './browser.ts'

const groups = readdirSync(`${import.meta.dirname}/groups`)
  .filter((file) => file.endsWith('.vue'))
  .map((file) => file.replace('.vue', ''))
const themes = ['light', 'dark'] as const

test.each(groups.flatMap((group) => themes.map((theme) => ({ group, theme }))))(
  'nothing keeps people out of $group in $theme',
  async ({ group, theme }) => {
    const page = await openGroup(group, { theme })
    expect(await accessibilityFindings(page)).toEqual([])
  },
)
