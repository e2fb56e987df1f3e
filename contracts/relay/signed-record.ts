/** A record of an account's keyring, as it travels: a text and the signature of a key, both base64url. */
export interface SignedRecord {
  body: string
  signature: string
}
