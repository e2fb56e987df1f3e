/** Word functions that message catalogs build grammatical phrases with. */

const MASCULINE_EXCEPTIONS = new Set(
  (
    'dia mapa guia clima drama idioma diploma aroma axioma carisma dogma enigma estigma fantasma ' +
    'panorama paradigma pijama prisma sintoma trauma planeta cometa poeta profeta atleta colega ' +
    'pirata astronauta patriota'
  ).split(' '),
)

const FEMININE_EXCEPTIONS = new Set(
  (
    'reunião região opinião união religião mão ordem nuvem chave parte rede fonte classe frase ' +
    'base fase cor flor dor lei sede mulher mãe árvore arte ponte torre nave noite tarde sorte ' +
    'morte vez voz luz paz cruz raiz tese hipótese startup feature issue newsletter playlist call ' +
    'live'
  ).split(' '),
)

const MASCULINE_ENDING = /(?:ema|grama|ista|iatra)$/
const FEMININE_ENDING = /(?:a|ção|são|dade|tude|gem|ie|ise)$/

/** Whether a Portuguese label is grammatically feminine, judged by its first word. */
export function isFeminineWord(label: string): boolean {
  const [first = ''] = label.trim().split(/[\s-]/, 1)
  const word = first.toLocaleLowerCase('pt-BR')
  if (MASCULINE_EXCEPTIONS.has(word)) return false
  if (FEMININE_EXCEPTIONS.has(word)) return true
  if (MASCULINE_ENDING.test(word) && word !== 'gema' && word !== 'algema') return false
  return FEMININE_ENDING.test(word)
}

/** "Nova tarefa", "Novo projeto". */
export function newItemLabel(label: string): string {
  return newItemsLabel([label])
}

/** "Nova tarefa, projeto": the first label decides the gender. */
export function newItemsLabel(labels: readonly string[]): string {
  const adjective = isFeminineWord(labels[0] ?? '') ? 'Nova' : 'Novo'
  return `${adjective} ${labels.map(lowerInitial).join(', ')}`
}

/** Lowers a label's first letter, unless other capitals show that it is an acronym or a name. */
export function lowerInitial(word: string): string {
  const [first = ''] = word
  const rest = word.slice(first.length)
  if (!/^\p{Lu}$/u.test(first) || /\p{Lu}/u.test(rest)) return word
  return first.toLocaleLowerCase('pt-BR') + rest
}
