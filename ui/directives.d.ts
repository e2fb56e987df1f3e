import type { Directive } from 'vue'

declare module 'vue' {
  /** Vue's own types name its other directives. */
  interface GlobalDirectives {
    vMemo: Directive<unknown, readonly unknown[]>
  }
}
