/*
 * Pins the one written form of a web address, the names and preview titles derived from it, the
 * checks on commands and previews, and the frame addresses built for known providers. Commands and
 * previews are compared with that written form by plain equality, so the address cases underlie
 * the later ones. Refusals are matched by their whole sentence.
 */
import { describe, expect, it } from 'vitest'
import { webLinkEmbed } from './web-link-embeds.ts'
import {
  currentWebLinkPreview,
  isWebAddress,
  parseWebLinkCommand,
  previewTitle,
  validateWebLinkPreview,
  webLinkAddress,
  webLinkHost,
  webLinkTitle,
} from './web-links.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const url = 'https://example.com/'
const readAt = '2025-01-01T00:00:00Z'
const create = { type: 'create-web-link', id, parentId: id, title: 'Home', url }

describe('web link addresses', () => {
  // A missing scheme becomes https, while surrounding whitespace, capitals in the host and the
  // default port 80 disappear.
  it.each([
    ['example.com/a', 'https://example.com/a'],
    ['  HTTP://Example.com:80 \n', 'http://example.com/'],
    ['https://example.com/a b', 'https://example.com/a%20b'],
  ])('writes %j in one form', (typed, written) => {
    expect(webLinkAddress(typed)).toBe(written)
    // Writing a written address again must change nothing, or the equality checks on commands and
    // previews would refuse stored addresses.
    expect(webLinkAddress(written)).toBe(written)
  })

  // 'localhost:3000' reads as a scheme named localhost, so no https is put before it. The long
  // address has 2020 characters as typed and passes the first length check, but each space grows
  // to %20, which takes it past 2048.
  it.each([
    [undefined, 'A web link needs an http or https address.'],
    ['localhost:3000', 'A web link needs an http or https address.'],
    ['javascript:alert(1)', 'A web link needs an http or https address.'],
    ['https://', 'A web link needs an http or https address.'],
    [' ', 'A web link address has 1–2048 characters.'],
    [`${url}${' a'.repeat(1000)}`, 'A web link address has 1–2048 characters.'],
    ['https://me@example.com', 'A web link address cannot carry a user name or password.'],
  ])('refuses %j', (typed, sentence) => {
    expect(() => webLinkAddress(typed)).toThrow(new Error(sentence))
  })

  it('takes pasted text for an address only when it is one and nothing else', () => {
    // Only the first qualifies: the second has no scheme, the third has a space inside, and the
    // fourth carries a user name.
    const pasted = [' HTTPS://example.com ', 'example.com', `${url} ${url}`, 'https://a@b.com']
    expect(pasted.map(isWebAddress)).toEqual([true, false, false, false])
  })

  it('names a link after its address', () => {
    expect(webLinkHost('https://www.example.com:8080/a')).toBe('example.com')
    expect(webLinkHost('not an address')).toBe('not an address')
    expect(webLinkTitle('https://www.example.com/caf%C3%A9/?q=1')).toBe('example.com/café')
    // %ff is not valid UTF-8, so decoding throws and the whole path stays encoded, %00 included.
    expect(webLinkTitle('https://example.com/%ff%00')).toBe('example.com/%ff%00')
    // Builds an address whose title has exactly the given number of units, since the title leaves
    // out the scheme.
    const path = (units: number) => `${url}${'a'.repeat(units - 'example.com/'.length)}`
    expect(webLinkTitle(path(80))).toHaveLength(80)
    // One unit over the limit keeps 79 units, 12 of host and slash plus 67 letters, and the
    // ellipsis brings it back to 80.
    expect(webLinkTitle(path(81))).toMatch(/^example\.com\/a{67}…$/)
  })

  it('takes a title from a current preview, unless the person chose one', () => {
    const preview = { url, title: ' A \n\t page ', readAt }
    expect(previewTitle({ url }, preview)).toBe('A page')
    expect(previewTitle({ url, named: true }, preview)).toBeUndefined()
    expect(previewTitle({ url: `${url}other` }, preview)).toBeUndefined()
    // A title of whitespace alone collapses to nothing and counts as no title.
    expect(previewTitle({ url }, { ...preview, title: ' ' })).toBeUndefined()
    expect(currentWebLinkPreview({ url: `${url}other`, preview })).toBeUndefined()
  })
})

describe('web link commands', () => {
  it('accepts each command as sent', () => {
    const preview = { url, title: '', icon: 'data:image/png;base64,AA==', readAt }
    for (const command of [
      { ...create, named: true, preview },
      { type: 'set-web-link', id, url },
      { type: 'set-web-link-preview', id, preview },
    ]) {
      // Parsing checks and hands back the same object, not a copy. The empty preview title passes,
      // though a link's own name may not be empty.
      expect(parseWebLinkCommand(command)).toBe(command)
    }
  })

  it.each([
    [{ ...create, color: 'red' }, 'Unsupported or missing web link fields.'],
    [{ type: 'set-web-link', id }, 'Unsupported or missing web link fields.'],
    [{ ...create, id: '1' }, 'Content identities must be opaque UUIDs.'],
    [{ ...create, title: ' ' }, 'A web link name needs 1–240 characters.'],
    [{ ...create, url: 'https://example.com' }, 'Send the address as webLinkAddress writes it.'],
    [{ ...create, named: false }, 'A named web link says named: true.'],
    [{ type: 'open-web-link', id }, 'Unsupported web link command.'],
  ])('refuses %j', (command, sentence) => {
    expect(() => parseWebLinkCommand(command)).toThrow(new Error(sentence))
  })

  // Each row spoils one field of an otherwise sound preview. The thumbnail's limit is 49,152 * 4 /
  // 3 + 64 = 65,600 characters with the head included, so 65,600 letters after the head are too
  // many. The single null character fails for what it is, not for its length.
  it.each([
    [{ url: 'https://example.com' }, 'A preview names the address it was read for.'],
    [{ title: 'a'.repeat(301) }, "A web link's preview title has at most 300 characters."],
    [{ description: '\0' }, "A web link's description has at most 1000 characters."],
    [{ provider: 7 }, "A web link's provider has at most 80 characters."],
    [
      { icon: 'data:text/html;base64,AAAA' },
      "A web link's icon is an image data URL of at most 16 KiB.",
    ],
    [
      { thumbnail: `data:image/png;base64,${'A'.repeat(65_600)}` },
      "A web link's thumbnail is an image data URL of at most 48 KiB.",
    ],
    [{ readAt: 'soon' }, 'A preview says when it was read.'],
  ])('refuses a preview with %j', (fields, sentence) => {
    expect(() => validateWebLinkPreview({ url, readAt, ...fields })).toThrow(new Error(sentence))
  })
})

describe('web link embeds', () => {
  const video = 'dQw4w9WgXcQ'
  const hex = '0123456789abcdef0123456789abcdef'
  const player = 'https://www.youtube-nocookie.com/embed'

  // An empty t still wins over start=5, because only an absent t falls through. A ten-character
  // video id is no id, so the playlist plays alone and its time is dropped. Vimeo's capital hash
  // is passed over for the one in h. Figma's embed-host is replaced in place, its name is cut to
  // 200, and a name that cannot be decoded is left out.
  it.each([
    [`https://www.youtube.com/watch?v=${video}&t=1m30s`, `${player}/${video}?start=90`],
    [`https://youtu.be/${video}?t=0`, `${player}/${video}`],
    [`https://m.youtube.com/watch?v=${video}&t=&start=5`, `${player}/${video}`],
    [`https://music.youtube.com/shorts/${video}?list=PL123456`, `${player}/${video}?list=PL123456`],
    [
      'https://youtube.com/watch?v=dQw4w9WgXc&list=PL123456&t=9',
      `${player}/videoseries?list=PL123456`,
    ],
    ['https://youtube.com/watch?v=short', undefined],
    ['https://vimeo.com/123456/abcdef12', 'https://player.vimeo.com/video/123456?h=abcdef12'],
    [
      'https://vimeo.com/123456/ABCDEF12?h=abcdef34',
      'https://player.vimeo.com/video/123456?h=abcdef34',
    ],
    [`https://loom.com/share/${hex}`, `https://www.loom.com/embed/${hex}`],
    [
      `https://www.figma.com/deck/abcdef/${'a'.repeat(300)}?embed-host=x&node-id=1`,
      `https://embed.figma.com/slides/abcdef/${'a'.repeat(200)}?embed-host=zarvo&node-id=1`,
    ],
    [
      'https://figma.com/design/abcdef/%ff',
      'https://embed.figma.com/design/abcdef?embed-host=zarvo',
    ],
    [
      'https://docs.google.com/spreadsheets/u/0/d/abc_def/edit#gid=0',
      'https://docs.google.com/spreadsheets/d/abc_def/preview',
    ],
    ['https://drive.google.com/open?id=abc_def', 'https://drive.google.com/file/d/abc_def/preview'],
    ['https://drive.google.com/open', undefined],
    ['ftp://youtu.be/dQw4w9WgXcQ', undefined],
    ['https://example.com/watch', undefined],
    ['no address', undefined],
  ])('of %s', (address, src) => {
    expect(webLinkEmbed(address)?.src).toBe(src)
  })
})
