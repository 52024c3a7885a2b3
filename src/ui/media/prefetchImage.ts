import { Image } from 'expo-image';

/** Has a picture here before it is drawn. */
export const prefetchImage = (url: string): Promise<unknown> => Image.prefetch(url);
