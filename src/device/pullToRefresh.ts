/** Whether lists support pull-to-refresh on this platform. Otherwise they show a button. */
export const HAS_PULL_TO_REFRESH = true;
