/** Where things of the person lie that no folder was chosen for. */

import { join } from 'node:path'
import { agentsFolder } from '@zarvo/contracts/daemon/execution-identity'
import type { System } from '../base/context.ts'

export interface Places {
  home: string
  /** The folder of this computer's execution environment. */
  environment: string
  /** In which terminals and agents start. */
  agents: string
}

export function placesOf({ home, environment }: Pick<System, 'home' | 'environment'>): Places {
  const moved = environment.ZARVO_USER_DATA_DIR
  const root = moved ? join(moved, 'home') : join(home, 'Zarvo')
  return { home, environment: root, agents: agentsFolder(root) }
}
