import { Fragment, type ReactNode } from 'react';

export const KeyboardRoot = Fragment;

/** Renders only its children: browsers shrink the page for the keyboard. */
export const KeyboardFooter = ({ children }: { children: ReactNode }) => children;

/** Does nothing: browsers close the keyboard when the focus moves into the opened sheet. */
export const dismissKeyboard = () => {};

export const renderChatScrollView = undefined;

export const renderFormScrollView = undefined;

export const useKeepFieldVisible = (_scroller: unknown) => undefined;
