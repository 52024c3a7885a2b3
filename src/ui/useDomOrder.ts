import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Does nothing: screen readers on phones follow the visual order. */
export function useDomOrder(_header: RefObject<ViewInstance | null>, _list: string) {}
