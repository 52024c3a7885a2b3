import type { TextInput } from 'react-native';

/** What is typed next takes the place of the field's text. */
export const selectAll = (field: TextInput, _text: string) => (field as unknown as HTMLInputElement).select();
