/** Creates an icon component from a font. */
export { default as createIconSet } from '@expo/vector-icons/createIconSet';
