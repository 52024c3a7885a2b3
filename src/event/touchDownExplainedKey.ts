/** Storage key: whether this user has been told who can see a Touch Down. */
export const touchDownExplainedKey = (userId: string) => `touch_down_explained:${userId}`;
