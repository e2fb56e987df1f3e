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
    conflict: (isContentFile: boolean) =>
      `${isContentFile ? 'This file has a newer content revision.' : 'File changed on disk.'} Copy your draft before discarding to load the latest Markdown.`,
    contents: (name: string) => `Markdown contents · ${name}`,
    selectionLimit: 'Select up to 8,000 characters.',
  },
}
