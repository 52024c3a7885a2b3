import type { TextInputInstance } from 'react-native';

/** What is typed next takes the place of the field's text. */
export const selectFieldText = (field: TextInputInstance, _text: string) =>
  (field as unknown as HTMLInputElement).select();
