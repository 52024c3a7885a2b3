import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Actions by `KeyboardEvent.key`. */
export type PlayerKeys = Record<string, () => void>;

/** Does nothing: phones have no keyboard shortcuts. */
export function usePlayerKeys(
  _isEnabled: boolean,
  _keys: PlayerKeys,
  _area?: RefObject<ViewInstance | null>,
) {}
