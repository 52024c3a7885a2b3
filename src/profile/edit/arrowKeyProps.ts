/** Arrow keys belong to browsers. */
export const arrowKeyProps = (_onMove: (right: number, below: number) => void) => ({});
