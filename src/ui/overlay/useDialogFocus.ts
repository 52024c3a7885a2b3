import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Does nothing: screen readers on phones focus a new modal themselves. */
export function useDialogFocus(_view: RefObject<ViewInstance | null>, _open: boolean) {}
