/**
 * How a program says no: the message is one sentence for the person, shown as it stands. Whatever
 * else is thrown is a fault of the program. What callers have to tell apart is a class of its own.
 */
export class Refusal extends Error {}
