/** A picture that is kept on the device once it was loaded. */
export { Image as Picture } from 'expo-image';
