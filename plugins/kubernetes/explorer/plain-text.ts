/** What tools write for terminals, without the sequences that colour it there. */
export function plainText(output: string): string {
  // oxlint-disable-next-line no-control-regex -- those are what is looked for.
  return output.replace(
    /\x1b(\[[0-?]*[ -/]*[@-~]|\][^\x07\x1b]*(\x07|\x1b\\)|[ -/]*[0-Z\\^-~])/g,
    '',
  )
}
