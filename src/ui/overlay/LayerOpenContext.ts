import { createContext } from 'react';

/** False while a layer is on its way out. */
export const LayerOpenContext = createContext(true);
