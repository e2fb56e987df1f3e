/**
 * The type under which a drag carries an item of the content by its id. Whoever begins such a drag also
 * names the item in the navigation, since a page may read a drag's data only once it is dropped.
 */
export const CONTENT_RESOURCE_DRAG = 'application/x-zarvo-content-resource'
