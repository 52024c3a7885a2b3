/** Browsers have no push service here: the page itself shows notices while it is open. */
export const setUpNotices = async () => {};
export const readPushToken = async (): Promise<string | null> => null;
export const watchPushToken = (_onToken: (token: string) => void) => () => {};
export const watchPushes = (_onAnswer: object) => () => {};
export const RINGS_WHILE_AWAY = false;
