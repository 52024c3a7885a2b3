/** Marks on this device that the user was told who sees a Touch Down. */
export const touchDownExplainedKey = (userId: string) => `touch_down_explained:${userId}`;
