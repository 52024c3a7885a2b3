/** Phones have neither a right button nor keys. */
export const menuKeys = (_open: () => void): object => ({});

/** The list as one stop of the keyboard. */
export const listKeys: object = {};
