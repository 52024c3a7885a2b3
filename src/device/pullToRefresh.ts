/** True on platforms whose lists support pull-to-refresh. On other platforms, lists show a button. */
export const HAS_PULL_TO_REFRESH = true;
