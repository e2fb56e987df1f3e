/** The English texts of Home. */
import type { PartOfDay } from '../part-of-day.ts'

/**
 * The Record type asks for a text for every PartOfDay, so a part added there fails the type check
 * until it has a greeting here.
 */
const GREETINGS: Record<PartOfDay, string> = {
  morning: 'Good morning',
  afternoon: 'Good afternoon',
  evening: 'Good evening',
}

/**
 * The Portuguese texts are typed by this object, so a key added or renamed here must change there
 * as well.
 */
export const english = {
  title: 'Home',
  // An empty name adds nothing, since '' is falsy and is itself what gets appended: 'morning' with
  // 'Ana' gives “Good morning, Ana”, and with '' just “Good morning”.
  greeting: (part: PartOfDay, name: string) => GREETINGS[part] + (name && `, ${name}`),
  recent: 'Recent',
  desks: 'Desks & Agents',
  newDesk: 'New Desk',
  terminals: 'Terminal sessions',
  terminalOptions: (title: string) => `Terminal options: ${title}`,
  renameTerminal: 'Rename terminal',
  stopped: 'Stopped',
  created: 'Created',
  allDay: 'All day',
  overdue: 'Overdue',
  more: (count: number) => `${count} more`,
  unavailable: 'This section could not be loaded.',
  create: {
    terminal: 'New terminal',
    menu: (desk: string) => `New in ${desk}`,
    page: 'New note',
    canvas: 'New canvas page',
    upload: 'Upload file',
  },
  edited: 'Edited',
  updated: 'Updated',
  loading: 'Loading…',
  empty: {
    tasks: 'Nothing due today.',
    events: 'No events today.',
    terminals: 'No terminal sessions yet.',
    terminalsOffline: 'Your computers are offline. Their terminals show when they come back.',
    recent: 'Nothing edited yet.',
    desks: 'No Desks yet.',
  },
  recentOffline: 'Recent needs a connection. Showing the last list.',
  recentUnavailable: 'Recent needs a connection.',
  retry: 'Try again',
}
