import { Platform } from 'react-native';

/** "android" or "ios"; "web" in a browser. */
export const PLATFORM: string = Platform.OS;
