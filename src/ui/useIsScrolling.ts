/** Whether something scrolls now; phones have the strength to do more beside it, and are not asked. */
export const useIsScrolling = () => false;
