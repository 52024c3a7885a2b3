import type { RefObject } from 'react';
import type { View } from 'react-native';

/** Phones have no Tab key. */
export const SkipTo = (_: { label: string; to: RefObject<View | null> }) => null;
