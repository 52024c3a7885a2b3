import { createContext } from 'react';

/** Long-press action of the logo in tab headers. Undefined for most users. */
export const LogoActionContext = createContext<(() => void) | undefined>(undefined);
