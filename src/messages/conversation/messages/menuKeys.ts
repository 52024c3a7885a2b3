/** Phones have neither a right button nor keys. */
export const menuKeys = (_open: () => void): object => ({});

/** The list for keyboard and screen reader: phones know its order by themselves. */
export const listKeys = (_ids: string[]): object => ({});

export const noPicking: object = {};
