import type { WorkResource } from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '@zarvo/features/content'
import type { Regions } from './regions.ts'

export type ChooseDesk = (desk: WorkResource) => Promise<void>

/** Leads the person to a Desk, from wherever they are. */
export const createDeskChooser =
  (content: ContentNavigation, regions: Regions): ChooseDesk =>
  async (desk) => {
    regions.activities?.openWorkspace()
    if (desk.id !== content.work?.id) await content.chooseWork(desk)
  }
