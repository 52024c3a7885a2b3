import type { ViewStyle } from 'react-native';

/** Returns a style with a CSS gradient as background. */
export const gradient = (css: string) => ({ backgroundImage: css }) as ViewStyle;
