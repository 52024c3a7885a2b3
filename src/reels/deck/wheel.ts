import type { RefObject } from 'react';
import type { View } from 'react-native';

/** Phones have no wheel. */
export function useWheel(_area: RefObject<View | null>, _onTurn: (step: 1 | -1) => void) {}
