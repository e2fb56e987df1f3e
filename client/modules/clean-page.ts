/** Test files of the page share processes, so each one leaves the window without a shell behind. */
import { afterAll } from 'vitest'

afterAll(() => void Reflect.deleteProperty(window, 'zarvo'))
