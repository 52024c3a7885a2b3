/*
 * In a browser, asking for permission or a token gives a fixed no: false and null. Only taps on
 * notifications go through, by way of `browserPush`, and they reach the caller without a reply
 * text.
 */
import { browserPush } from './browserPush.web';
import type { PushResponse } from './push';

/** Does nothing: browsers get no push messages here. An open page shows notifications itself. */
export const setUpNotifications = async (_isBeingRead: (data: PushResponse['data']) => boolean) => {};
export const dismissReadNotifications = async (_isRead: (data: PushResponse['data']) => boolean) => {};
export const areNotificationsAllowed = async () => false;
export const requestPushToken = async (): Promise<string | null> => null;
/**
 * Gives back an empty stop function, so callers can clean up.
 */
export const watchPushToken = (_onToken: (token: string) => void) => () => {};
export const watchPushResponses = (onResponse: (response: PushResponse) => void) =>
  browserPush.watchTaps((data) => onResponse({ reply: null, data }));
export const HAS_BACKGROUND_PUSH = false;
