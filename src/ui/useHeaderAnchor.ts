import { useRef } from 'react';
import type { ViewInstance } from 'react-native';

/**
 * Keeps the visible rows in place when the list's header changes its height. Native lists do this themselves.
 */
export const useHeaderAnchor = () => useRef<ViewInstance>(null);
