/*
 * Checks every gallery group for accessibility findings, first in light and then in dark, with one
 * concurrent test for each `.vue` file found on disk.
 */
import { readdirSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from './browser.ts'

const root = resolve(import.meta.dirname, '../..')
/**
 * The folder is put before each name first, because the pattern needs a parent called `gallery` or
 * `groups`.
 */
const groups = ['ui/gallery/groups', 'client/modules', 'client/features']
  .flatMap((folder) =>
    readdirSync(resolve(root, folder), { recursive: true, encoding: 'utf8' })
      .map((file) => `${folder}/${file}`)
      .filter((file) => /\/(gallery|groups)\/[^/]+\.vue$/.test(file)),
  )
  .map((file) => basename(file, '.vue'))

test.concurrent.for(groups)(
  'nothing keeps people out of %s, in light and dark',
  async (group, test) => {
    const page = await openGroup(group, {}, test)
    expect(await accessibilityFindings(page)).toEqual([])
    await page.evaluate(`document.documentElement.dataset.theme = 'dark'`)
    expect(await accessibilityFindings(page)).toEqual([])
  },
)
