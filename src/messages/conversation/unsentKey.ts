/** Where this device keeps what one person wrote and could not send; without a message the beginning of all. */
export const unsentKey = (userId: string, messageId = '') => `@zuzez_unsent:${userId}:${messageId}`;
