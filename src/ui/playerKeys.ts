import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Actions by `KeyboardEvent.key`. */
export type PlayerKeys = Record<string, () => void>;

/** Phones have no such keys. */
export function usePlayerKeys(_on: boolean, _keys: PlayerKeys, _area?: RefObject<ViewInstance | null>) {}
