/** Native: releasing a long press triggers no tap. */
export const ignoreLongPressRelease = (_press: unknown) => {};
