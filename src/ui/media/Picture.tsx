/** An image with a disk cache. */
export { Image as Picture } from 'expo-image';
