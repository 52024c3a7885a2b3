import Constants from 'expo-constants';

/** The origin of the page the app runs in; a phone app has none. */
export const pageOrigin = () => '';

/** What the page says about the app in its head; a phone app has none. */
export const pageSetting = (_name: string) => '';

/** The computer that a development build was loaded from. */
export const developmentHost = () => Constants.expoConfig?.hostUri?.split(':')[0] ?? '';
