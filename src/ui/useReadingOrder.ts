import type { RefObject } from 'react';
import type { View } from 'react-native';

/** Screen readers of phones go by what is seen. */
export function useReadingOrder(_header: RefObject<View | null>, _list: string) {}
