/** The script that every view's document begins with, as text. The build makes it. */
declare module 'virtual:plugin-view' {
  const source: string
  export default source
}

/** The window's typeface, in base64. */
declare module 'virtual:plugin-font' {
  const source: string
  export default source
}
