/** Native: there is no right click and no keyboard navigation. */
export const messageKeyboardProps = (_open: () => void): object => ({});

export const messageListKeyboardProps: object = {};
export const messageListEndProps: object = {};

export const noTextSelection: object = {};
