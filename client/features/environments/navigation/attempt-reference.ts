/** Names one attempt at a connection, for a person who tells somebody of it. */
export const attemptReference = (): string => crypto.randomUUID().slice(0, 8)
