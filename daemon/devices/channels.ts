/** All channels that other devices have open to this computer. */

import { CHANNEL_REFUSALS, RELAY_CLOSE } from '@zarvo/contracts/relay'
import { Channel, type ChannelHost, type ChannelSocket } from './channel.ts'

export class Channels {
  readonly #host: ChannelHost
  /** In the order in which they were opened. */
  readonly #channels = new Set<Channel>()

  constructor(host: Omit<ChannelHost, 'confirmed' | 'ended'>) {
    this.#host = {
      ...host,
      confirmed: (channel) => this.#endEarlier(channel),
      ended: (channel) => this.#channels.delete(channel),
    }
  }

  /** A socket of the relay's link, or one that came straight to this computer. */
  open(socket: ChannelSocket, isDirect: boolean): Channel {
    const channel = new Channel(socket, isDirect, this.#host)
    this.#channels.add(channel)
    return channel
  }

  /** Ends the channels of keys that are not trusted any more. */
  check(): void {
    for (const channel of this.#channels) {
      const { device, isPairing } = channel
      if (!device || isPairing || this.#host.deviceOf(device.key)) continue
      channel.end(RELAY_CLOSE.closed, CHANNEL_REFUSALS.notPaired)
    }
  }

  /** Devices may come again. */
  endAll(): void {
    for (const channel of this.#channels) channel.end(RELAY_CLOSE.offline)
  }

  /**
   * A device has one channel. Another page of its browser may open the next before the former is gone,
   * and what was held up on the way there must not arrive any more.
   */
  #endEarlier(latest: Channel): void {
    if (latest.isPairing) return
    for (const channel of this.#channels) {
      if (channel === latest) return
      const isSame = !channel.isPairing && channel.device?.key === latest.device?.key
      if (isSame) channel.end(RELAY_CLOSE.replaced)
    }
  }
}
