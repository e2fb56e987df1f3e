/*
 * Holds the Portuguese texts of the same editors, checked against the type of the English ones. A
 * text that is added there and left out here fails the type check. The import is of a type alone,
 * so this module does not load the English texts when it runs.
 */
import type { english } from './en-US.ts'

/**
 * The annotation also gives parameters their types, which is why functions that exist in English
 * can leave them out here.
 */
export const portuguese: typeof english = {
  retry: 'Tentar novamente',
  discardDraft: 'Descartar rascunho',
  file: {
    error: 'Arquivo',
    fit: 'Ajustar',
    actualSize: 'Tamanho real',
    insertTable: 'Inserir tabela',
    toolbar: 'Barra de ferramentas do arquivo',
    breadcrumb: 'Caminho do arquivo',
    textEditor: 'Editor de texto',
    moreOptions: 'Mais opções',
    conflict:
      'O arquivo foi alterado no disco. Seu rascunho foi mantido. Copie-o antes de descartá-lo para carregar a versão mais recente e depois refaça suas alterações.',
    contents: 'Conteúdo do arquivo',
    sourceCode: 'Código-fonte',
    preview: (title) => `Prévia de ${title}`,
    loading: 'Carregando arquivo…',
    noText: 'Este arquivo não pode ser mostrado aqui',
    noTextHint: 'É possível abrir imagens e textos em UTF-8 de até 16 MB.',
  },
  markdown: {
    // The flag picks the first sentence, as in English. Each choice is a whole sentence, so gender
    // and word order need no joining of parts.
    conflict: (isContentFile) =>
      `${isContentFile ? 'Este arquivo tem uma revisão de conteúdo mais recente.' : 'O arquivo foi alterado no disco.'} Copie seu rascunho antes de descartá-lo para carregar o Markdown mais recente.`,
    contents: (name) => `Conteúdo Markdown · ${name}`,
    selectionLimit: 'Selecione até 8.000 caracteres.',
  },
  mermaid: {
    error: 'Diagrama',
    diagram: 'Diagrama',
    writeMermaid: 'Escreva na sintaxe do Mermaid em Código-fonte para desenhar um diagrama.',
    createPoint: 'Novo ponto de conexão',
    resetPosition: 'Redefinir a posição do nó',
    // The number goes in as it is given: 50 gives "No máximo 50 nós podem ter posições manuais."
    tooManyPositions: (limit) => `No máximo ${limit} nós podem ter posições manuais.`,
    saveFailed: 'Não foi possível salvar a posição do nó. Tente movê-lo novamente.',
    node: (label) => `Nó do diagrama ${label}`,
    // Begins with the same two sentences to choose from as the Markdown text and differs in what
    // is loaded at the end, so a change of wording belongs in both.
    conflict: (isContentFile) =>
      `${isContentFile ? 'Este arquivo tem uma revisão de conteúdo mais recente.' : 'O arquivo foi alterado no disco.'} Copie seu rascunho antes de descartá-lo para carregar o diagrama mais recente.`,
    selectNode: 'Selecione um nó para criar um ponto de conexão.',
    unsupported: 'A seleção de nós funciona em fluxogramas e diagramas de classes.',
    cancel: 'Cancelar',
    loading: 'Carregando diagrama…',
    empty:
      'Escreva na sintaxe do Mermaid no modo Interagir ou em Código-fonte para desenhar um diagrama.',
    nodeOptions: 'Opções do nó do diagrama',
    source: (name) => `Código-fonte Mermaid · ${name}`,
  },
}
