import { Image } from 'expo-image';

export const prefetchImage = (url: string): Promise<unknown> => Image.prefetch(url);
