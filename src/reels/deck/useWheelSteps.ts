import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Native: there is no mouse wheel. */
export function useWheelSteps(_area: RefObject<ViewInstance | null>, _onTurn: (step: 1 | -1) => void) {}
