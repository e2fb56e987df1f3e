/**
 * Holds the English texts of the file, Markdown and diagram editors, grouped by editor, and gives
 * the Portuguese texts their type. It has no "as const", so its strings are typed as plain strings
 * and a translation may hold other words. Texts with a changing part are functions.
 */
export const english = {
  retry: 'Retry',
  discardDraft: 'Discard draft',
  file: {
    error: 'File',
    fit: 'Fit',
    actualSize: 'Actual size',
    insertTable: 'Insert table',
    toolbar: 'File toolbar',
    breadcrumb: 'File breadcrumb',
    textEditor: 'Text Editor',
    moreOptions: 'More options',
    conflict:
      'Source changed on disk. Your draft is kept. Copy it before discarding to load the latest source, then reapply your edits.',
    contents: 'File contents',
    sourceCode: 'Source code',
    loading: 'Loading file…',
  },
  markdown: {
    // Only the first sentence depends on the kind of file; the advice to copy the draft stays the
    // same for both.
    conflict: (isContentFile: boolean) =>
      `${isContentFile ? 'This file has a newer content revision.' : 'File changed on disk.'} Copy your draft before discarding to load the latest Markdown.`,
    contents: (name: string) => `Markdown contents · ${name}`,
    selectionLimit: 'Select up to 8,000 characters.',
  },
  mermaid: {
    error: 'Diagram',
    diagram: 'Diagram',
    writeMermaid: 'Write Mermaid syntax in Source to draw a diagram.',
    createPoint: 'New connection point',
    resetPosition: 'Reset node position',
    // The caller passes the limit, so the text cannot differ from the limit that is applied: 50
    // gives "At most 50 nodes can have manual positions."
    tooManyPositions: (limit: number) => `At most ${limit} nodes can have manual positions.`,
    saveFailed: 'Could not save the node position. Try moving it again.',
    node: (label: string) => `Diagram node ${label}`,
    conflict: (isContentFile: boolean) =>
      `${isContentFile ? 'This file has a newer content revision.' : 'File changed on disk.'} Copy your draft before discarding to load the latest diagram.`,
    selectNode: 'Select a node to create a connection point.',
    unsupported: 'Node selection supports flowcharts and class diagrams.',
    cancel: 'Cancel',
    loading: 'Loading diagram…',
    empty: 'Write Mermaid syntax in Interact mode or Source to draw a diagram.',
    nodeOptions: 'Diagram node options',
    source: (name: string) => `Mermaid source · ${name}`,
  },
}
