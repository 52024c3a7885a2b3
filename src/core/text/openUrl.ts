import { Linking } from 'react-native';

/** Hands an address to the phone; raises when nothing can open it. */
export const openUrl = async (address: string) => {
  await Linking.openURL(address);
};

export const canOpenUrl = (address: string) => Linking.canOpenURL(address);
