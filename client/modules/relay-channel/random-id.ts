/** Names a request, a subscription or a tab: 32 hexadecimal digits. */
export function randomId(): string {
  return crypto.randomUUID().replaceAll('-', '')
}
