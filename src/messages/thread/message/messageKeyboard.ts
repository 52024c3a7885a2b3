/** Phones have neither a right button nor keys. */
export const messageKeyboardProps = (_open: () => void): object => ({});

export const messageListKeyboardProps: object = {};
export const messageListEndProps: object = {};

export const noTextSelection: object = {};
