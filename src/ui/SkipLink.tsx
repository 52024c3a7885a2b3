import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Phones have no Tab key. */
export const SkipLink = (_: { label: string; to: RefObject<ViewInstance | null> }) => null;
