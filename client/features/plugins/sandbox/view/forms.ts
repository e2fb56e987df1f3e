/**
 * The sandbox sends no form, and the browser doesn't even tell the page that somebody tried. Pages handle
 * their forms in scripts, so they hear of it here as anywhere else. Nothing is sent.
 */
type Submitter = HTMLButtonElement | HTMLInputElement

const WITH_BUTTON =
  ':has(button:not([type=button], [type=reset]), input:is([type=submit], [type=image]))'

export function tellSubmits(): void {
  function submit(form: HTMLFormElement, submitter: Submitter | null): void {
    const isUnchecked = form.noValidate || submitter?.formNoValidate
    if (!isUnchecked && !form.reportValidity()) return
    const event = new SubmitEvent('submit', { bubbles: true, cancelable: true, submitter })
    const isDialog = (submitter?.getAttribute('formmethod') ?? form.method) === 'dialog'
    if (form.dispatchEvent(event) && isDialog) form.closest('dialog')?.close(submitter?.value)
  }

  // Enter in a field clicks the form's button as well.
  addEventListener('click', (event) => {
    const button = (event.target as Element | null)?.closest?.<Submitter>('button, input')
    if (event.defaultPrevented || !button?.form || !/^(?:submit|image)$/.test(button.type)) return
    event.preventDefault()
    submit(button.form, button)
  })
  addEventListener('keydown', (event) => {
    const { key, target, isComposing, defaultPrevented } = event
    if (key !== 'Enter' || isComposing || defaultPrevented) return
    if (!(target instanceof HTMLInputElement) || !target.form) return
    if (!target.form.matches(WITH_BUTTON)) submit(target.form, null)
  })
  HTMLFormElement.prototype.requestSubmit = function (this: HTMLFormElement, submitter) {
    submit(this, (submitter ?? null) as Submitter | null)
  }
}
