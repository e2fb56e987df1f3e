/**
 * Leads from a tab's content to the tab, where Enter leads back. Editors and terminals keep the Tab key for
 * themselves, and whoever uses only keys could never leave them.
 */
export const leavesContent = ({ key, ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent) =>
  key === 'F6' && (ctrlKey || metaKey) && !shiftKey && !altKey
