/** Does nothing: phones have no space bar for pressing controls. */
export const pressWithSpaceBar = () => () => {};
