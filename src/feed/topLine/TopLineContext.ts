import { createContext } from 'react';

/**
 * State of the top line, seen from one of its messages:
 * - `ours`: this message is visible
 * - `taken`: another message is visible
 * - `free`: no message is visible
 * - `below`: the message is below the first card instead
 */
export const TopLineContext = createContext<'ours' | 'taken' | 'free' | 'below'>('free');
