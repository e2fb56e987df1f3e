export {
  applyTheme,
  themeSnapshot,
  watchTheme,
  type ColorScheme,
  type Theme,
  type ThemeSnapshot,
} from './theme.ts'
export { terminalTheme, type TerminalPalette } from './terminal.ts'
export { THEME_TOKENS, type ThemeToken } from './tokens.ts'
