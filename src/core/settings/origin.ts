import Constants from 'expo-constants';

/** Native apps have no page and therefore no origin. */
export const pageOrigin = () => '';

/** Native apps have no page and therefore no `<meta>` settings. */
export const pageSetting = (_name: string) => '';

/** Returns the host that serves the development build. */
export const developmentHost = () => Constants.expoConfig?.hostUri?.split(':')[0] ?? '';
