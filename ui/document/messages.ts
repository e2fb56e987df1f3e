/** The texts of the editors for documents, titles and new items. */
import { defineMessages } from '../messages/index.ts'

/**
 * Sets the shape that the other language has to follow. The values are plain strings to the type
 * checker, not literals, so a translation may differ in wording but not in keys. Texts that hold a
 * name or a number are functions, which lets each language put it where its grammar wants it.
 */
const english = {
  composer: {
    label: 'Message the agent',
    placeholder: 'Describe a change, ask a question, or explore an idea…',
    mentions: 'Mentions',
    // The label opens the sentence as it is given: 'Plan' yields "Plan was created, but the text
    // changed…".
    mentionLost: (label: string) =>
      `${label} was created, but the text changed before it could be linked. Link it with @.`,
    formatting: 'Text formatting',
    insertBlock: 'Insert block',
    formats: { bold: 'bold', italic: 'italic', code: 'code' },
    blocks: {
      paragraph: 'Text',
      h1: 'Heading 1',
      h2: 'Heading 2',
      h3: 'Heading 3',
      bullet: 'Bulleted list',
      number: 'Numbered list',
      check: 'To-do list',
      quote: 'Quote',
      code: 'Code block',
      table: 'Table',
    },
    table: {
      menu: 'Table options',
      rowAbove: 'Insert row above',
      rowBelow: 'Insert row below',
      columnLeft: 'Insert column left',
      columnRight: 'Insert column right',
      headerRow: 'Header row',
      alignLeft: 'Align left',
      alignCenter: 'Align center',
      alignRight: 'Align right',
      // Only 1 takes the singular, which leaves the number out; 3 gives 'Delete 3 rows'.
      deleteRows: (count: number) => (count === 1 ? 'Delete row' : `Delete ${count} rows`),
      deleteColumns: (count: number) => (count === 1 ? 'Delete column' : `Delete ${count} columns`),
      deleteTable: 'Delete table',
    },
    unsupported:
      'This document uses an unsupported format. Its original content is retained; it has not been replaced with an empty document.',
  },
  resource: {
    close: 'Close',
    attachments: 'Attachments',
    // The action comes first and keeps its case, so 'Edit' gives 'Edit properties'.
    properties: (action: string) => `${action} properties`,
    attach: 'Attach files',
    // The shortcut is plain text in both languages, so a different key has to be written into each
    // of them.
    submitTitle: (label: string) => `${label} (Ctrl/⌘ Enter)`,
  },
}

/**
 * The annotation makes a missing or misspelt key a type error, and gives the functions below their
 * parameter types, which is why `label` and `count` carry none.
 */
const portuguese: typeof english = {
  composer: {
    label: 'Enviar mensagem ao agente',
    placeholder: 'Descreva uma mudança, faça uma pergunta ou explore uma ideia…',
    mentions: 'Menções',
    mentionLost: (label) =>
      `${label} foi criado, mas o texto mudou antes que pudesse ser vinculado. Vincule com @.`,
    formatting: 'Formatação do texto',
    insertBlock: 'Inserir bloco',
    formats: { bold: 'negrito', italic: 'itálico', code: 'código' },
    blocks: {
      paragraph: 'Texto',
      h1: 'Título 1',
      h2: 'Título 2',
      h3: 'Título 3',
      bullet: 'Lista com marcadores',
      number: 'Lista numerada',
      check: 'Lista de tarefas',
      quote: 'Citação',
      code: 'Bloco de código',
      table: 'Tabela',
    },
    table: {
      menu: 'Opções da tabela',
      rowAbove: 'Inserir linha acima',
      rowBelow: 'Inserir linha abaixo',
      columnLeft: 'Inserir coluna à esquerda',
      columnRight: 'Inserir coluna à direita',
      headerRow: 'Linha de cabeçalho',
      alignLeft: 'Alinhar à esquerda',
      alignCenter: 'Centralizar',
      alignRight: 'Alinhar à direita',
      // Chooses between the same two forms as the English text: 1 gives 'Excluir linha', 3 gives
      // 'Excluir 3 linhas'.
      deleteRows: (count) => (count === 1 ? 'Excluir linha' : `Excluir ${count} linhas`),
      deleteColumns: (count) => (count === 1 ? 'Excluir coluna' : `Excluir ${count} colunas`),
      deleteTable: 'Excluir tabela',
    },
    unsupported:
      'Este documento usa um formato não compatível. O conteúdo original foi mantido; ele não foi substituído por um documento vazio.',
  },
  resource: {
    close: 'Fechar',
    attachments: 'Anexos',
    // Here the action follows a colon instead of leading the phrase, so it needs no preposition to
    // join it to the noun.
    properties: (action) => `Propriedades: ${action}`,
    attach: 'Anexar arquivos',
    submitTitle: (label) => `${label} (Ctrl/⌘ Enter)`,
  },
}

/**
 * The keys are language tags. A further language needs an object of the same shape and its entry
 * here.
 */
export const documentMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
