/** By this the navigation knows that a Desk's name is edited in the list of Desks. */
export const CARDS_SURFACE = 'work-cards'
