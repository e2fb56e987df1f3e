/** What a page says about itself in its head: the words and pictures that previews are made of. */

import { Parser } from 'htmlparser2'

export interface PageHead {
  title?: string
  description?: string
  /** The site's name. */
  site?: string
  /** Addresses of the icon and of a picture, the best first. */
  icons: string[]
  pictures: string[]
}

/** The names under which pages say the same thing, the most telling first. */
const TITLES = ['og:title', 'twitter:title']
const DESCRIPTIONS = ['og:description', 'twitter:description', 'description']
const SITES = ['og:site_name', 'application-name']
const PICTURES = ['og:image:secure_url', 'og:image', 'og:image:url', 'twitter:image']

/** The side of an icon that is drawn beside a title; a larger one only costs more. */
const BEST_ICON = 32
const USUAL_ICON = 16

export function readHead(html: string, url: string): PageHead {
  const said = new Map<string, string>()
  const icons: { href: string; distance: number }[] = []
  let base: string | undefined
  let title: string | undefined
  let inTitle = false

  const parser: Parser = new Parser({
    onopentag(tag, { property, name, content, rel = '', href, sizes = '' }) {
      inTitle = tag === 'title' && title === undefined
      if (inTitle) title = ''
      const key = (property ?? name)?.toLowerCase()
      if (tag === 'meta' && key && content && !said.has(key)) said.set(key, content)
      if (tag === 'base') base ??= href
      if (tag === 'link' && href && /\bicon\b/i.test(rel)) {
        const side = Number.parseInt(sizes, 10) || USUAL_ICON
        icons.push({ href, distance: Math.abs(side - BEST_ICON) })
      }
      if (tag === 'body') parser.pause()
    },
    ontext(text) {
      if (inTitle) title += text
    },
    onclosetag() {
      inTitle = false
    },
  })
  parser.end(html)

  const first = (names: string[]) => names.map((name) => said.get(name)).find(Boolean)
  const from = resolved(base ?? '', url) ?? url
  const addresses = (all: string[]) => all.flatMap((address) => resolved(address, from) ?? [])
  return {
    title: first(TITLES) ?? title,
    description: first(DESCRIPTIONS),
    site: first(SITES),
    // Where sites have kept their icon since before pages could name one.
    icons: addresses([...icons.sort(byDistance).map(({ href }) => href), '/favicon.ico']),
    pictures: addresses(PICTURES.flatMap((name) => said.get(name) ?? [])),
  }
}

function byDistance(one: { distance: number }, other: { distance: number }): number {
  return one.distance - other.distance
}

function resolved(address: string, from: string): string | undefined {
  return URL.canParse(address, from) ? new URL(address, from).href : undefined
}
