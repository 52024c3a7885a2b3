import { createContext } from 'react';

/** How the top line stands to one of those that may be said in it. */
export const LineContext = createContext<'ours' | 'taken' | 'free'>('free');
