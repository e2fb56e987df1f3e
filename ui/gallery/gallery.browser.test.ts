import { readdirSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from './browser.ts'

const root = resolve(import.meta.dirname, '../..')
const groups = ['ui/gallery/groups', 'client/modules', 'client/features']
  .flatMap((folder) =>
    readdirSync(resolve(root, folder), { recursive: true, encoding: 'utf8' })
      .map((file) => `${folder}/${file}`)
      .filter((file) => /\/(gallery|groups)\/[^/]+\.vue$/.test(file)),
  )
  .map((file) => basename(file, '.vue'))
const themes = ['light', 'dark'] as const

test.concurrent.each(groups.flatMap((group) => themes.map((theme) => ({ group, theme }))))(
  'nothing keeps people out of $group in $theme',
  async ({ group, theme }) => {
    const page = await openGroup(group, { theme })
    expect(await accessibilityFindings(page)).toEqual([])
  },
)
