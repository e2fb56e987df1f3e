import { readFile } from 'node:fs/promises'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { pageModule, openGroup } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'

/** A window with its content and what chats can do with files, over a service that answers it. */
async function open() {
  const service = contentServiceInMemory()
  const page = await openGroup('labels')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.exposeFunction('askService', service.bridge.request)
  const content = await pageModule<typeof import('../index.ts')>(page, 'content')
  const testing = await pageModule<typeof import('../testing/index.ts')>(page, 'content-testing')
  const journals = await pageModule<typeof import('@zarvo/modules/content-journal')>(
    page,
    'content-journal',
  )
  const opened = await page.evaluateHandle(
    async ([{ contentFileActions }, { openWindow }, { IndexedContentJournal }]) => {
      const { askService: request } = window as unknown as {
        askService: typeof service.bridge.request
      }
      const { navigation, store } = openWindow({ request }, new IndexedContentJournal())
      await navigation.initialize()

      /** Uploads a picture of noise, which is hard to make small, and answers its id. */
      async function upload(type: string, width: number, height: number): Promise<string> {
        const surface = new OffscreenCanvas(width, height)
        const context = surface.getContext('2d')
        if (!context) throw new Error('Nothing can be drawn.')
        const noise = context.createImageData(width, height)
        for (let start = 0; start < noise.data.length; start += 65_536) {
          crypto.getRandomValues(noise.data.subarray(start, start + 65_536))
        }
        context.putImageData(noise, 0, 0)
        context.fillStyle = '#3388cc'
        context.fillRect(0, 0, width, height / 2)
        return uploadFile(await surface.convertToBlob({ type, quality: 0.5 }))
      }

      async function uploadFile(data: Blob, name = `${crypto.randomUUID()}.dat`): Promise<string> {
        const container = store.home && store.resource(store.home.inboxId)
        const saved = await navigation.uploadChildren(
          [new File([data], name, { type: data.type })],
          container,
        )
        const file = store.catalogue(container?.id ?? '').find(({ title }) => title === name)
        if (saved !== 1 || !file) throw new Error(`Not uploaded: ${navigation.error}`)
        return file.id
      }

      await navigation.loadWork(store.home?.inboxId ?? '')
      return { navigation, upload, uploadFile, files: contentFileActions(() => navigation) }
    },
    [content, testing, journals] as const,
  )
  return { page, opened }
}

test('pictures become small enough for a chat, each once and two at a time', async () => {
  const { opened } = await open()
  const made = await opened.evaluate(async ({ upload, uploadFile, files }) => {
    let [inWork, most] = [0, 0]
    const decode = createImageBitmap
    window.createImageBitmap = async (...image: unknown[]) => {
      most = Math.max(most, ++inWork)
      const bitmap = await Reflect.apply(decode, window, image).catch((failure: unknown) => {
        inWork -= 1
        throw failure
      })
      const close = bitmap.close.bind(bitmap)
      bitmap.close = () => {
        inWork -= 1
        close()
      }
      return bitmap
    }
    const ids = [
      await upload('image/jpeg', 4000, 3000),
      await upload('image/png', 300, 200),
      await upload('image/webp', 2000, 1),
      await uploadFile(new Blob(['No picture'], { type: 'image/png' })),
      await uploadFile(
        new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' }),
      ),
    ]
    const [first, again, ...others] = await Promise.all(
      [ids[0], ...ids].map((id) => files.picture(id!)),
    )
    const original = await files.picture(ids[0]!, true)
    return { isShared: first === again, pictures: [first, ...others], original, most }
  })
  expect([made.isShared, made.most]).toEqual([true, 2])
  expect(made.pictures.map((picture) => picture && [picture.width, picture.height])).toEqual([
    [720, 540],
    [300, 200],
    [720, 1],
    null,
    null,
  ])
  for (const picture of made.pictures) {
    if (!picture) continue
    const [, base64 = ''] = /^data:image\/webp;base64,(.+)$/.exec(picture.src) ?? []
    expect(base64.length).toBeGreaterThan(0)
    expect(Buffer.from(base64, 'base64').length).toBeLessThanOrEqual(327_680)
  }
  expect(made.original).toMatchObject({
    src: expect.stringMatching(/^data:image\/jpeg;base64,/),
    width: 4000,
    height: 3000,
  })
})

test('pictures are copied and files are kept', async () => {
  const { page, opened } = await open()
  await page.bringToFront()
  const copied = await opened.evaluate(async ({ upload, files }) => {
    const sizes: number[][] = []
    for (const type of ['image/jpeg', 'image/png']) {
      await files.copyPicture(await upload(type, 30, 20))
      const item = (await navigator.clipboard.read())[0]!
      const { width, height } = await createImageBitmap(await item.getType('image/png'))
      sizes.push([width, height])
    }
    return sizes
  })
  expect(copied).toEqual([
    [30, 20],
    [30, 20],
  ])

  const download = page.waitForEvent('download')
  const refused = await opened.evaluate(async ({ uploadFile, files }) => {
    const id = await uploadFile(new Blob(['Peas'], { type: 'text/html' }), 'peas.html')
    await files.downloadFile(id)
    const reason = ({ message }: Error) => message
    return [
      await files.copyPicture(id).catch(reason),
      await files.downloadFile('unknown').catch(reason),
    ]
  })
  expect(refused).toEqual(['Only a picture can be copied.', 'This file is not on this device.'])
  const kept = await download
  expect(kept.suggestedFilename()).toBe('peas.html')
  expect(await readFile(await kept.path(), 'utf8')).toBe('Peas')
})
