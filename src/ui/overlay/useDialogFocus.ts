import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';

/** Screen readers on a phone move to a new modal by themselves. */
export function useDialogFocus(_view: RefObject<ViewInstance | null>, _open: boolean) {}
