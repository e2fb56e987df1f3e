import { Queue } from '@zarvo/basics/queue'
import type { Database } from '@zarvo/sqlite/database'

/**
 * The cloud's own file, for whoever shares it. One connection carries all work, and some of it keeps a
 * transaction open while it waits; everyone else's reads and writes would fall into that. So all take
 * turns, in the order in which they come.
 */
export class Records {
  readonly #turns = new Queue()

  constructor(readonly database: Database) {}

  turn<Result>(work: (database: Database) => Result | Promise<Result>): Promise<Result> {
    return this.#turns.run(() => work(this.database))
  }

  /** A turn that is one transaction. */
  write<Result>(work: (database: Database) => Result): Promise<Result> {
    return this.turn((database) => database.write(() => work(database)))
  }
}
