import { Fragment, type ReactNode } from 'react';

export const KeyboardRoot = Fragment;

/** A browser takes the keyboard's room from the page itself. */
export const OnKeyboard = ({ children }: { children: ReactNode }) => children;

/** It goes when the focus moves into what opens. */
export const closeKeyboard = () => {};

export const aboveKeyboard = undefined;

export const fieldsInSight = undefined;

export const useFieldInSight = (_scroller: unknown) => undefined;
