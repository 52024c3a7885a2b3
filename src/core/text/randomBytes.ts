import { getRandomValues } from 'expo-crypto';

export const randomBytes = (count: number) => getRandomValues(new Uint8Array(count));
