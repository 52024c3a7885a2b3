import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Screen readers of phones go by what is seen. */
export function useDomOrder(_header: RefObject<ViewInstance | null>, _list: string) {}
