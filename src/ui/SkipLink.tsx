import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Renders nothing: phones have no Tab key. */
export const SkipLink = (_: { label: string; to: RefObject<ViewInstance | null> }) => null;
