/** Storage key of unsent entries. Without the last parts it is the prefix of a user's or a kind's entries. */
export const unsentKey = (userId: string, ...rest: string[]) => ['@zuzez_unsent', userId, ...rest].join(':');
