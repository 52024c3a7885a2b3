import { browserPush } from './browserPush.web';
import type { PushAnswer } from './push';

/** Browsers have no push service here: the page itself shows notices while it is open. */
export const setUpNotices = async (_isBeingRead: (data: PushAnswer['data']) => boolean) => {};
export const clearRead = async (_isRead: (data: PushAnswer['data']) => boolean) => {};
export const areNoticesAllowed = async () => false;
export const readPushToken = async (): Promise<string | null> => null;
export const watchPushToken = (_onToken: (token: string) => void) => () => {};
export const watchPushes = (onAnswer: (answer: PushAnswer) => void) =>
  browserPush.watchTaps((data) => onAnswer({ reply: null, data }));
export const RINGS_WHILE_AWAY = false;
