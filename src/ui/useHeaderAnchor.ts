import { useRef } from 'react';
import type { ViewInstance } from 'react-native';

/** Keeps a list's rows where they are while the header above them grows or shrinks: lists of phones do so themselves. */
export const useHeaderAnchor = () => useRef<ViewInstance>(null);
