/**
 * Gives an object a property that is worked out when somebody first reads it. Most lines of a long
 * diff are never looked at, and what is costly about a line waits for that.
 */
export function setLazily<Target extends object, Key extends keyof Target>(
  target: Target,
  key: Key,
  value: () => Target[Key],
): void {
  Object.defineProperty(target, key, {
    configurable: true,
    enumerable: true,
    get() {
      const found = value()
      Object.defineProperty(target, key, { configurable: true, enumerable: true, value: found })
      return found
    },
  })
}
