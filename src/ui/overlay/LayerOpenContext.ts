import { createContext } from 'react';

/** False while a layer plays its exit animation. */
export const LayerOpenContext = createContext(true);
