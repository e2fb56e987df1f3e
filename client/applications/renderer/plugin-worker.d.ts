/** The script with which the workers of plugins begin, as text. The build makes it. */
declare module 'virtual:plugin-worker' {
  const source: string
  export default source
}
