/**
 * What people are told by code that has no catalog, in Brazilian Portuguese: the refusals of the
 * contracts, the service, the shell and the cloud above all. These speak English everywhere, on the
 * wire and in logs, so that a phrase can be looked for in what they say. The page translates as the
 * last step before it shows a message, and shows what isn't listed here as it came.
 *
 * Each area has a list of its own, whose names are the sentences as they stand in the code, with a
 * `{blank}` for every value that is filled in. The test beside this file tells what is missing.
 */

import { agents } from './agents.ts'
import { bases } from './bases.ts'
import { calendar } from './calendar.ts'
import { canvas } from './canvas.ts'
import { cloud } from './cloud.ts'
import { content } from './content.ts'
import { devices } from './devices.ts'
import { files } from './files.ts'
import { page } from './page.ts'
import { pluginBrokers } from './plugin-brokers.ts'
import { pluginBundles } from './plugin-bundles.ts'
import { pluginRequests } from './plugin-requests.ts'
import { plugins } from './plugins.ts'
import { service } from './service.ts'
import { shell } from './shell.ts'
import { tasks } from './tasks.ts'

export const areas = {
  agents,
  bases,
  calendar,
  canvas,
  cloud,
  content,
  devices,
  files,
  page,
  pluginBrokers,
  pluginBundles,
  pluginRequests,
  plugins,
  service,
  shell,
  tasks,
}

const known = new Map(Object.values(areas).flatMap((area) => Object.entries(area)))

interface Pattern {
  shape: RegExp
  /** The blank that begins the sentence. */
  subject?: string
  portuguese: string
}

/** Longer sentences say more precisely what they are about. */
const patterns = [...known]
  .filter(([english]) => english.includes('{'))
  .sort(([one], [other]) => other.length - one.length)
  .map(([english, portuguese]): Pattern => {
    const literal = english.replace(/[$()*+.?[\\\]^|]/g, '\\$&')
    return {
      shape: new RegExp(`^${literal.replace(/\{(\w+)\}/g, '(?<$1>.+)')}$`, 's'),
      subject: /^\{(\w+)\}/.exec(english)?.[1],
      portuguese,
    }
  })

/** The Portuguese for a message, or nothing when it isn't listed. */
export function inPortuguese(message: string): string | undefined {
  return known.get(message) ?? filledIn(message)
}

function filledIn(message: string): string | undefined {
  for (const { shape, subject, portuguese } of patterns) {
    const values = shape.exec(message)?.groups
    if (!values) continue
    // Anything may begin a sentence that ends in "is 5.": only known words and names are meant.
    const begins = subject && values[subject]
    if (begins && !/^[“\d]/.test(begins) && inPortuguese(begins) === undefined) continue
    // What stands in quotation marks is a name that a person gave.
    return portuguese.replace(/([“"]?)\{(\w+)\}/g, (_, quote: string, name: string) => {
      const value = values[name] ?? ''
      return quote + (quote ? value : (inPortuguese(value) ?? value))
    })
  }
  return undefined
}
