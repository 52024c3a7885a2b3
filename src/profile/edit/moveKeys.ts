/** Arrow keys belong to browsers. */
export const moveKeys = (_onMove: (right: number, below: number) => void) => ({});
