import { useMessages } from '@zarvo/ui/messages'
import { uiKitMessages } from '../messages/index.ts'

/** The word that an `EnvironmentTag` shows as a colour, for the name of the row that it stands in. */
export function useAvailability() {
  const messages = useMessages(uiKitMessages)
  return (state: keyof typeof messages.value.availability) => messages.value.availability[state]
}
