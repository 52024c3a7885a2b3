/** On a phone, lifting the finger after a long press does nothing more. */
export const ownLift = (_press: unknown) => {};
