import type { ViewStyle } from 'react-native';

/** A gradient as a style sheet writes it, as the background of a view. */
export const gradient = (css: string) => ({ backgroundImage: css }) as ViewStyle;
