/** SVG as text, for images, masks and glyphs that live outside the component tree. */

/** A data address that draws an SVG document. */
export function svgDataAddress(svg: string): string {
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

/** Path data with everything removed that is not path syntax, safe to write into markup. */
export function sanitizePathData(d: string): string {
  return d.replaceAll(/[^MLHVCSQTAZmlhvcsqtaz0-9.,\s-]/g, '')
}
