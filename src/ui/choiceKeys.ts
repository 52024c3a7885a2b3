/** Phones have no arrow keys. */
export const choiceKeys = {};

export const tabStop = (_isStop: boolean): 0 | -1 | undefined => undefined;
