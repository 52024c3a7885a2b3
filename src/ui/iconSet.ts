/** An icon font, loaded by the app as phones need it. */
export { default as createIconSet } from '@expo/vector-icons/createIconSet';
