import { createContext } from 'react';

/**
 * Which message the top line shows: this one (`ours`), another (`taken`) or none (`free`). `below`: the
 * message is below the first card instead.
 */
export const TopLineContext = createContext<'ours' | 'taken' | 'free' | 'below'>('free');
