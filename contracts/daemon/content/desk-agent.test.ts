/*
 * Pins down how an agent profile is checked and brought into its current form, and how the command
 * that sets it is handled. The two differ: validation returns a rebuilt profile, while the command
 * parser validates but returns the very object it was given.
 */
import { describe, expect, it } from 'vitest'
import { parseAgentCommand, validateWorkAgent } from './desk-agent.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
/**
 * The days are out of order on purpose, so that the first test can see them sorted.
 */
const schedule = { id: 'a', at: '09:00', days: [5, 1, 3], timeZone: 'UTC', text: '' }
/**
 * Makes one schedule for each argument, laid over the valid one. `schedules({})` therefore gives a
 * single valid schedule, and `schedules({}, {})` gives two that clash on the id "a".
 */
const schedules = (...changes: object[]) => ({
  schedules: changes.map((change) => ({ ...schedule, ...change })),
})

describe('agent profiles', () => {
  it('brings a saved profile into its current form', () => {
    const saved = {
      memoryId: 'old',
      ...schedules({}),
      messages: false,
      shape: 'bubble',
      heartbeat: { minutes: 5 },
      server: ' one ',
    }
    // The old `memoryId` is gone, "bubble" has become "pebble" and the days are sorted, but the
    // spaces around the server's name are kept.
    expect(validateWorkAgent(saved)).toEqual({
      server: ' one ',
      shape: 'pebble',
      heartbeat: { minutes: 5 },
      schedules: [{ ...schedule, days: [1, 3, 5] }],
      messages: false,
    })
  })

  it.each([
    [{ look: 'soft' }, 'Unsupported agent fields.'],
    [{ messages: true }, 'An agent turns messages from other agents off, or leaves them on.'],
    [{ server: ' ' }, 'An agent runs on a server.'],
    [{ color: 'black' }, 'Unsupported agent color.'],
    [{ shape: 'constructor' }, 'Unsupported agent shape.'],
    [{ finish: 'hard' }, 'Unsupported agent finish.'],
    [{ heartbeat: { minutes: 7.5 } }, 'A heartbeat wakes an agent every 5 to 1440 minutes.'],
    [
      { heartbeat: { minutes: 5, seconds: 0 } },
      'A heartbeat wakes an agent every 5 to 1440 minutes.',
    ],
    [
      schedules(...Array.from({ length: 21 }, (_, at) => ({ id: `${at}` }))),
      'An agent keeps at most 20 schedules.',
    ],
    [schedules({}, {}), 'Each schedule has its own ID.'],
    [schedules({ at: '24:00' }), 'A schedule runs at a time of day (HH:MM).'],
    [schedules({ at: '9:00' }), 'A schedule runs at a time of day (HH:MM).'],
    [schedules({ days: [] }), 'A schedule runs on one to seven different days of the week.'],
    [schedules({ days: [1, 1] }), 'A schedule runs on one to seven different days of the week.'],
    [schedules({ text: 'a'.repeat(2001) }), 'What a schedule does is at most 2000 characters.'],
    [{ events: ['task-due', 'task-due'] }, 'Unsupported agent events.'],
    [{ timeZone: '' }, 'An agent names its time zone.'],
  ])('refuses %j', (fields, sentence) => {
    // The fields are spread last so that a case can replace the valid server. The shape
    // "constructor" is a name that plain objects inherit, so a careless lookup by key would find
    // something for it.
    expect(() => validateWorkAgent({ server: 'one', ...fields })).toThrow(new Error(sentence))
  })

  it('sets a profile as sent, or removes it', () => {
    for (const agent of [{ server: 'one', shape: 'ghost', memoryId: 1 }, null]) {
      const command = { type: 'set-work-agent', id, agent }
      // `toBe` asks for the same object, so the old shape and the `memoryId` are still in the
      // command afterwards.
      expect(parseAgentCommand(command)).toBe(command)
    }
    // Leaving `agent` out is not the same as null: null removes the profile, and a missing field
    // is refused.
    expect(() => parseAgentCommand({ type: 'set-work-agent', id })).toThrow(
      new Error('Unsupported agent command.'),
    )
  })
})
