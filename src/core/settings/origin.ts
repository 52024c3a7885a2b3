import Constants from 'expo-constants';

/** Returns an empty string: native apps have no page and therefore no origin. */
export const pageOrigin = () => '';

/** Returns an empty string: native apps have no page and therefore no `<meta>` settings. */
export const pageSetting = (_name: string) => '';

/** Returns the host that serves the development build. */
export const developmentHost = () => Constants.expoConfig?.hostUri?.split(':')[0] ?? '';
