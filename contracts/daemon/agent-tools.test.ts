/*
 * Checks how plugin ids become tool prefixes, which prefixes are reserved, and what counts as a
 * tool description or a service id.
 */
import { expect, it } from 'vitest'
import { agentToolDescription, agentToolPrefix, reservedAgentToolPrefix } from './agent-tools.ts'
import { connectionServiceId } from './connection-services.ts'

it('gives every plugin a prefix that is its own', () => {
  expect(agentToolPrefix('acme.decision-log')).toBe('acme_decision_log')
  expect(agentToolPrefix('zarvo.agent-browser')).toBe('browser')
})

it('keeps outside plugins off the prefixes of the application', () => {
  // The id docs.extra becomes docs_extra, which falls under the reserved docs.
  const reserved = ['calendar', 'calendar_x', agentToolPrefix('docs.extra')]
  expect(reserved.every(reservedAgentToolPrefix)).toBe(true)
  // Beginning with a reserved word is not enough: in calendars and docsx no underscore follows it.
  expect(['calendars', 'docsx', 'github'].some(reservedAgentToolPrefix)).toBe(false)
})

it('bounds what a tool says of itself', () => {
  // Line feeds are allowed, and 1024 characters is the last length that fits.
  expect(['Reads.\nWrites.', 'a'.repeat(1024)].every(agentToolDescription)).toBe(true)
  expect(['  ', 'a'.repeat(1025), 'a\tb', 'a\rb', 7].some(agentToolDescription)).toBe(false)
})

it('knows services by their exact ids', () => {
  expect(connectionServiceId('google-calendar')).toBe(true)
  expect(['toString', 'GitHub', null].some(connectionServiceId)).toBe(false)
})
