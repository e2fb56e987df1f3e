/** The English texts of the client's shared components. */
export const english = {
  connectionPicker: {
    title: (service: string) => `Choose a ${service} connection`,
    confirm: 'Use connection',
    /** Between the names of the plugin and of the Desk, and after them. */
    work: {
      // The spaces at both ends part the text from the names around it, as in “Garden asks which
      // Mail connection Home uses.”
      middle: (service: string) => ` asks which ${service} connection `,
      end: ' uses. Every plugin in this Desk will use it.',
    },
    // One piece instead of two, because no Desk is named here. It begins with a space, as the
    // plugin's name comes before it.
    personal: (service: string) =>
      ` asks which ${service} connection to use outside any Desk, for example in its main bar. Every plugin will use it there; Desks keep their own choice.`,
    connections: (service: string) => `${service} connections`,
    status: {
      'needs-sign-in': 'Needs sign-in',
      error: 'Unavailable',
      connecting: 'Connecting',
    },
  },
  availability: {
    available: 'available',
    disconnected: 'disconnected',
    unavailable: 'unavailable',
  },
  runtime: {
    title: 'Runtime instance',
    hierarchy: 'DOM hierarchy',
    // `size(640, 480)` gives “640 × 480 px”. The numbers appear as they are passed, so any
    // rounding is up to the caller.
    size: (width: number, height: number) => `${width} × ${height} px`,
    place: (x: number, y: number) => `at ${x}, ${y}`,
    refresh: 'Refresh inspection',
    components: 'Component ownership',
    noComponents: 'Component ownership is unavailable for this element.',
    usedAt: 'Used at',
    edit: (name: string) => `Edit ${name} callsite in source`,
    props: 'Props · runtime snapshot',
    styles: 'Computed styles · read only',
    url: 'Runtime URL',
  },
  sections: {
    // The wording fits any count, “Show 1 more” as well as “Show 12 more”, and needs no plural
    // form.
    more: (count: number) => `Show ${count} more`,
    less: 'Show less',
    showEmpty: 'Show empty sections',
    hideEmpty: 'Hide empty sections',
  },
}
