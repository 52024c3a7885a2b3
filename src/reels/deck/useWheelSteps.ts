import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Phones have no wheel. */
export function useWheelSteps(_area: RefObject<ViewInstance | null>, _onTurn: (step: 1 | -1) => void) {}
