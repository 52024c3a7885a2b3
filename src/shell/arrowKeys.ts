/** Phones have no arrow keys. */
export const arrowKeyProps = {};
