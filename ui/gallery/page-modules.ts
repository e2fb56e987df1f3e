/** The modules that tests call within the page itself, as the page has them. */
export const pageModules = {
  theme: 'ui/theme/index.ts',
  'title-bar': 'client/modules/title-bar/index.ts',
  'content-journal': 'client/modules/content-journal/index.ts',
  content: 'client/features/content/index.ts',
  'content-testing': 'client/features/content/testing/index.ts',
}
