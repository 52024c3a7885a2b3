/** Phones press with a finger. */
export const pressWithSpaceBar = () => () => {};
