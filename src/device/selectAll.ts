import type { TextInput } from 'react-native';

/** What is typed next takes the place of the field's text. */
export const selectAll = (field: TextInput, text: string) => field.setSelection(0, text.length);
