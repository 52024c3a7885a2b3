/** On a phone, lifting the finger after a long press does nothing more. */
export const ignoreLongPressRelease = (_press: unknown) => {};
