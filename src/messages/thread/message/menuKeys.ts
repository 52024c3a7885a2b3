/** Phones have neither a right button nor keys. */
export const menuKeys = (_open: () => void): object => ({});

export const listKeys: object = {};
export const listEnd: object = {};

export const noPicking: object = {};
