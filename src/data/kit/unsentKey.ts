/**
 * Returns the storage key of an unsent entry. With fewer arguments, returns the prefix of all keys of a user
 * or kind.
 */
export const unsentKey = (userId: string, ...rest: string[]) => ['@zuzez_unsent', userId, ...rest].join(':');
