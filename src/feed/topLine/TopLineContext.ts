import { createContext } from 'react';

/** Whether the top line shows this message, another or none; 'below' for one that stands below the first card. */
export const TopLineContext = createContext<'ours' | 'taken' | 'free' | 'below'>('free');
