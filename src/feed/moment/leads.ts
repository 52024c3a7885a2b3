import { createContext } from 'react';

/** Whether this one stands in the line, or waits unseen for its turn. */
export const LeadsContext = createContext(false);
