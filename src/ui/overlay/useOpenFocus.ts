import type { RefObject } from 'react';
import type { View } from 'react-native';

/** Screen readers on a phone move to a new modal by themselves. */
export function useOpenFocus(_view: RefObject<View | null>, _open: boolean) {}
