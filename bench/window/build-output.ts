/** What a build prints: lines of many lengths, some of them coloured. */
export function buildOutput(megabytes: number): string {
  const lines: string[] = []
  for (let line = 0, length = 0; length < megabytes * 1024 * 1024; line += 1) {
    const path = `src/module-${line % 977}/${'part-'.repeat(line % 9)}${line}.ts`
    const text =
      line % 4 === 0
        ? `\x1b[32m✓\x1b[0m ${path} \x1b[2m(${line % 90} ms)\x1b[0m`
        : `  built ${path}`
    lines.push(text)
    length += text.length + 2
  }
  return lines.join('\r\n')
}
