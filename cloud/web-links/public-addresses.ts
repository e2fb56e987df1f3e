/**
 * Which internet addresses are public. A cloud runs inside somebody's network, often on the person's
 * own computer: a link must never make it talk to what only that network can reach.
 */

import { BlockList, isIPv6 } from 'node:net'

/** Everything set aside for other uses than reaching a public host. */
const SET_ASIDE_V4 = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.0.2.0', 24],
  ['192.31.196.0', 24],
  ['192.52.193.0', 24],
  ['192.88.99.0', 24],
  ['192.168.0.0', 16],
  ['192.175.48.0', 24],
  ['198.18.0.0', 15],
  ['198.51.100.0', 24],
  ['203.0.113.0', 24],
  ['224.0.0.0', 3],
] as const

/** Inside the part of IPv6 that hosts have addresses from: protocols, examples and tunnels. */
const SET_ASIDE_V6 = [
  ['2001::', 23],
  ['2001:db8::', 32],
  ['2002::', 16],
  ['2620:4f:8000::', 48],
  ['3fff::', 20],
] as const

const setAside = new BlockList()
for (const [net, length] of SET_ASIDE_V4) setAside.addSubnet(net, length, 'ipv4')
for (const [net, length] of SET_ASIDE_V6) setAside.addSubnet(net, length, 'ipv6')

/** IPv6 hosts have their addresses from here; mapped and local ones lie outside. */
const hostsV6 = new BlockList()
hostsV6.addSubnet('2000::', 3, 'ipv6')

// Networks without IPv4 reach its hosts at translated addresses, which are as public as those hosts.
hostsV6.addSubnet('64:ff9b::', 96, 'ipv6')
for (const [net, length] of SET_ASIDE_V4) {
  setAside.addSubnet(`64:ff9b::${net}`, 96 + length, 'ipv6')
}

export function isPublicAddress(address: string): boolean {
  return isIPv6(address)
    ? hostsV6.check(address, 'ipv6') && !setAside.check(address, 'ipv6')
    : !setAside.check(address, 'ipv4')
}
