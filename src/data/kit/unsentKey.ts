/** Where this device keeps what one person has not sent yet, by kind and entry; each word it lacks stands for all. */
export const unsentKey = (userId: string, ...rest: string[]) => ['@zuzez_unsent', userId, ...rest].join(':');
