import { errorMessage } from '@zarvo/modules/errors'

/** What a person types to find files: a part of the path, a pattern with wildcards, or an expression. */
export interface FileFilter {
  /** Why the expression means nothing; empty otherwise. */
  error: string
  matches: (path: string) => boolean
}

const WILDCARDS: Record<string, string> = {
  '**/': '(?:[^/]+/)*',
  '**': '.*',
  '*': '[^/]*',
  '?': '[^/]',
}

export function compileFileFilter(query: string, regex = false): FileFilter {
  if (regex) return expressionFilter(query)
  if (!/[?*]/.test(query)) {
    const text = query.toLowerCase()
    return { error: '', matches: (path) => path.toLowerCase().includes(text) }
  }
  const pattern = query.replace(/^\.\//, '')
  const source = pattern.replace(
    /\*\*\/|\*\*|[*?]|[\\^$.|+()[\]{}]/g,
    (token) => WILDCARDS[token] ?? `\\${token}`,
  )
  const expression = new RegExp(`^${source}$`, 'is')
  const isWhole = pattern.includes('/')
  return {
    error: '',
    matches: (path) => expression.test(isWhole ? path : path.slice(path.lastIndexOf('/') + 1)),
  }
}

function expressionFilter(query: string): FileFilter {
  try {
    const expression = new RegExp(query, 'i')
    return { error: '', matches: (path) => expression.test(path) }
  } catch (failure) {
    return { error: errorMessage(failure), matches: () => false }
  }
}
