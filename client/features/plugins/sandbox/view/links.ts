/**
 * A view can go nowhere, and a link that leads away would leave an empty frame in its place. Those to a
 * place on the page lead there: the browser itself would look for it on the page around the view.
 */
export function keepPage(): void {
  addEventListener('click', (event) => {
    const link = (event.target as Element | null)?.closest?.('a[href], area[href]')
    const address = link?.getAttribute('href')?.trim()
    if (event.defaultPrevented || address === undefined || /^javascript:/i.test(address)) return
    event.preventDefault()
    if (address.startsWith('#')) location.hash = address
  })
}
