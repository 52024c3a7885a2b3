import type { TextInputInstance } from 'react-native';

/** What is typed next takes the place of the field's text. */
export const selectFieldText = (field: TextInputInstance, text: string) => field.setSelection(0, text.length);
