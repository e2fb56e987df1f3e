/*
 * Sends one mail through `mailThrough` to a small SMTP server that the test runs itself on a free
 * port. The server keeps each line it hears, and the checks read the recipient, the sender and the
 * body out of that list once the send has ended.
 */
import { createServer } from 'node:net'
import { listen } from '@zarvo/basics/node/port'
import { expect, test } from 'vitest'
import { mailThrough } from './index.ts'

test('a mail goes through the server to one recipient', async () => {
  const heard: string[] = []
  const server = createServer((socket) => {
    let inMail = false
    socket.setEncoding('utf8').write('220 ready\r\n')
    socket.on('data', (text: string) => {
      for (const line of text.split('\r\n').filter(Boolean)) {
        heard.push(line)
        // After 354 the client sends the content, and SMTP wants no reply to its lines until the
        // lone dot that ends it.
        if (line === 'DATA') socket.write('354 go on\r\n')
        else if (!inMail || line === '.') socket.write('250 fine\r\n')
        inMail = line === 'DATA' || (inMail && line !== '.')
      }
    })
  })
  const port = await listen(server, 0, '127.0.0.1')
  const send = mailThrough({ url: `smtp://127.0.0.1:${port}`, from: 'Zarvo <cloud@zarvo.example>' })
  await send({ to: 'ada@zarvo.example', subject: 'Olá', text: 'Open this: http://a/?b=c' })
  expect(heard.filter((line) => line.startsWith('RCPT'))).toEqual(['RCPT TO:<ada@zarvo.example>'])
  expect(heard).toContain('From: Zarvo <cloud@zarvo.example>')
  expect(heard).toContain('Open this: http://a/?b=c')
  server.close()
})
