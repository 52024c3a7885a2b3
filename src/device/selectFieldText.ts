/*
 * Selects from 0 to the text's length, so typing replaces everything.
 */
import type { TextInputInstance } from 'react-native';

export const selectFieldText = (field: TextInputInstance, text: string) => field.setSelection(0, text.length);
