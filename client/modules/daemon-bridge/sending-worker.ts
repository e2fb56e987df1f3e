/** Sends one large request beside the page, and reads its answer. */
export interface LargeRequest {
  address: string
  init: RequestInit
  /** Goes out as JSON. */
  value: unknown
}

export type LargeAnswer =
  | { status: number; headers: [string, string][]; value: unknown }
  | { failure: unknown }

async function send({ address, init, value }: LargeRequest): Promise<LargeAnswer> {
  try {
    const response = await fetch(address, { ...init, body: JSON.stringify(value) })
    const { ok, status, headers } = response
    return { status, headers: [...headers], value: ok ? await response.json() : undefined }
  } catch (failure) {
    return { failure }
  }
}

self.addEventListener('message', ({ data }: MessageEvent<LargeRequest>) => {
  void send(data).then((answer) => self.postMessage(answer))
})
