import { Fragment, type ReactNode } from 'react';

export const KeyboardRoot = Fragment;

/** A browser takes the keyboard's room from the page itself. */
export const KeyboardFooter = ({ children }: { children: ReactNode }) => children;

/** It goes when the focus moves into what opens. */
export const dismissKeyboard = () => {};

export const renderChatScrollView = undefined;

export const renderFormScrollView = undefined;

export const useKeepFieldVisible = (_scroller: unknown) => undefined;
