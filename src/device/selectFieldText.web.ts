/*
 * On the web the field is an input element, which selects itself.
 */
import type { TextInputInstance } from 'react-native';

export const selectFieldText = (field: TextInputInstance, _text: string) =>
  (field as unknown as HTMLInputElement).select();
