/** Returns the storage key that marks the explanation of who sees a Touch Down as shown. */
export const touchDownExplainedKey = (userId: string) => `touch_down_explained:${userId}`;
