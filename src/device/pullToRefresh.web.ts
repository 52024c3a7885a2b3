/** Whether lists here can be pulled down to refresh; where they cannot, a button does it. */
export const HAS_PULL_TO_REFRESH = false;
