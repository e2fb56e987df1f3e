/** What the gallery's diffs show. */

interface SampleDiff {
  path: string
  /**
   * Set just for the renamed sample.
   */
  previousPath?: string
  status: { code: string; label: string }
  language: string
  binary?: boolean
  /**
   * May open with git's header lines or directly with a hunk, and is empty for the deleted file.
   */
  diff: string
}

/**
 * Calls `longDiff` while the module loads, above its declaration. That works because function
 * declarations are hoisted; as a `const` arrow function it would throw here.
 */
export const sampleDiffs: SampleDiff[] = [
  {
    path: 'src/kitchen/paint-calculator.ts',
    status: { code: 'M', label: 'Modified' },
    language: 'typescript',
    diff: `diff --git a/src/kitchen/paint-calculator.ts b/src/kitchen/paint-calculator.ts
index 5d1a..8e2b 100644
--- a/src/kitchen/paint-calculator.ts
+++ b/src/kitchen/paint-calculator.ts
@@ -1,8 +1,10 @@
 import { walls } from './walls'
 
-/** Litres for one coat. */
-export function litres(area: number) {
-  return area / 8
+const SQUARE_METRES_PER_LITRE = 8
+
+/** Litres for all coats. */
+export function litres(area: number, coats = 2) {
+  return (area * coats) / SQUARE_METRES_PER_LITRE
 }
 
 export const total = walls.reduce((sum, wall) => sum + litres(wall.area), 0)
@@ -20,5 +22,4 @@ export const total = walls.reduce((sum, wall) => sum + litres(wall.area), 0)
 // Prices change every week.
-const price = 12.5
-const discount = true
+const price = 13
 
 export const cost = total * price
@@ -40,2 +41,2 @@
 export default cost
-export { price }
\\ No newline at end of file
+export { price, total }
`,
  },
  {
    path: 'notes/colours.md',
    previousPath: 'notes/colors.md',
    status: { code: 'R', label: 'Renamed' },
    language: 'markdown',
    diff: `similarity index 91%
rename from notes/colors.md
rename to notes/colours.md
@@ -1,3 +1,4 @@
-# Colors
+# Colours
 
 - white for the **kitchen**
+- green for the hall
`,
  },
  {
    path: 'photos/wall.png',
    status: { code: 'A', label: 'Added' },
    language: 'text',
    binary: true,
    diff: 'new file mode 100644\nBinary files /dev/null and b/photos/wall.png differ\n',
  },
  { path: 'old.txt', status: { code: 'D', label: 'Deleted' }, language: 'text', diff: '' },
  {
    path: 'harvest.csv',
    status: { code: 'A', label: 'Added' },
    language: 'text',
    diff: `@@ -0,0 +1,2500 @@\n${'+peas,12\n'.repeat(2500)}`,
  },
  {
    path: 'src/generated.ts',
    status: { code: 'M', label: 'Modified' },
    language: 'typescript',
    diff: longDiff(20_000),
  },
]

/** A diff of about so many lines in hunks of twelve, as a tool that rewrites a file makes it. */
export function longDiff(lines: number): string {
  // Each hunk gives thirteen lines, its header and twelve of body, so 20,000 asked for become
  // 1,667 hunks and 21,671 lines.
  const hunks = Array.from({ length: Math.ceil(lines / 12) }, (_, hunk) => {
    const start = hunk * 20 + 1
    // Both signs get the same four lines except for the called name. The room number shifts with
    // the hunk: hunk 2 reads rooms 2 to 5.
    const change = (sign: string, call: string) =>
      [0, 1, 2, 3].map(
        (line) => `${sign}  const wall${line} = await ${call}(rooms[${hunk + line}])`,
      )
    // Four context lines and four changed ones make the 8 on either side. As many lines go as
    // come, so old and new starts stay equal.
    return [
      `@@ -${start},8 +${start},8 @@ export async function paint${hunk}() {`,
      ` export async function paint${hunk}(rooms: Room[]) {`,
      ' // Every wall by itself.',
      ...change('-', 'measure'),
      ...change('+', 'measureAgain'),
      '   return [wall0, wall1, wall2, wall3]',
      ' }',
    ]
  })
  return hunks.flat().join('\n')
}
