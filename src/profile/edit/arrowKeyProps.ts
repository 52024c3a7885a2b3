/** Native: there are no arrow keys. */
export const arrowKeyProps = (_onMove: (right: number, below: number) => void) => ({});
