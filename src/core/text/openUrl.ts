import { Linking } from 'react-native';

/** Opens a URL with the system. Throws if no app can handle it. */
export const openUrl = async (address: string) => {
  await Linking.openURL(address);
};

export const canOpenUrl = (address: string) => Linking.canOpenURL(address);
