import { Linking } from 'react-native';

/** Hands an address to the phone; raises when nothing can open it. */
export const openAddress = async (address: string) => {
  await Linking.openURL(address);
};

export const canOpenAddress = (address: string) => Linking.canOpenURL(address);
