/** Always false: phones can run animations while scrolling. */
export const useIsScrolling = () => false;
