/** The blanks of a sentence: `field` in “{field}” holds one record only. */
type Blank<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | Blank<Rest> : never

type Translations<List> = {
  [English in keyof List]: Blank<List[English]> extends Blank<English>
    ? string
    : { 'has a blank that the English sentence lacks': Blank<List[English]> }
}

/** A list of English sentences with their Portuguese ones, which fill no blanks but theirs. */
export function sentences<const List extends Record<string, string>>(
  list: List & Translations<List>,
): Readonly<Record<string, string>> {
  return list
}
