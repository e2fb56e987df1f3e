/** Where a program notes what went wrong: never a secret, a request or a document. */
export interface Log {
  note(text: string): void
  /** A failure that nobody expected, with its stack. */
  fault(failure: unknown): void
}

/** The log of a program that keeps no file of its own for it. */
export const consoleLog: Log = {
  note: (text) => console.info(text),
  fault: (failure) => console.error(failure),
}
