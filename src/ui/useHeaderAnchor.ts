import { useRef } from 'react';
import type { ViewInstance } from 'react-native';

/**
 * Returns the ref for a list's header. Native lists keep the visible rows in place when the header changes
 * its height.
 */
export const useHeaderAnchor = () => useRef<ViewInstance>(null);
