/** The script that every view's document begins with, as text. The build makes it. */
declare module 'virtual:plugin-view' {
  const source: string
  export default source
}
