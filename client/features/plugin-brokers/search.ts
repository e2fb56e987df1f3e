/** The window's search for the plugin that shows it. It gives titles and places, never whole texts. */
import { jsonObject } from '@zarvo/basics/json'
import { hasUnits, isBlank } from '@zarvo/basics/text'
import { isUuid, isWhole } from '@zarvo/basics/values'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import { useContentSearch } from '../content/index.ts'
import type { Broker } from '../plugins/index.ts'
import { createBroker, takes } from './broker.ts'
import type { BrokerContent } from './content.ts'

/**
 * Builds the broker from the two search methods, then wraps its request function so that arguments
 * are narrowed before they are dispatched.
 */
export function openPluginSearch({ navigation, work }: BrokerContent): Broker {
  const search = useContentSearch(navigation, work)
  const broker = createBroker<'search'>({
    unsupported: 'Unknown search request.',
    methods: {
      query: takes([jsonObject], async ({ text, limit }) => {
        // A missing limit is passed on as undefined, leaving the choice to the search.
        const isLimit = limit === undefined || isWhole(limit, 1, 50)
        if (!hasUnits(text, 1, 200) || isBlank(text) || !isLimit) {
          throw new Error('Search for 1–200 characters.')
        }
        const found = await search.query(text, limit)
        // The only answer that is bounded for the application's own plugins as well.
        jsonValue(found)
        return found
      }),
      open: takes([jsonObject], async ({ id, workId, kind, title, slot = '' }) => {
        const isResult =
          isUuid(id) && isUuid(workId) && hasUnits(kind, 0, 120) && hasUnits(title, 0, 240)
        // An absent slot has become '' and matches the pattern's empty branch; otherwise it needs
        // the form of 2000-01-31. The empty one is left out of the item that is opened.
        if (!isResult || !hasUnits(slot, 0, 40) || !/^(\d{4}-\d\d-\d\d|$)/.test(slot)) {
          throw new Error('Choose a search result.')
        }
        await work.openItem({ id, workId, kind, title, ...(slot && { slot }) })
      }),
    },
  })
  return {
    ...broker,
    // Stands after the spread so that it replaces the broker's own request. Only the first
    // argument goes on, and a value that is no object fails here before the method's name is
    // looked at.
    async request(method, [wanted]) {
      if (!jsonObject(wanted)) throw new Error('Invalid search request.')
      return broker.request(method, [wanted])
    },
  }
}
