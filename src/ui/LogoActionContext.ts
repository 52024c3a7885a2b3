import { createContext } from 'react';

/** What a long press on the logo in a tab's header does; nothing for most users. */
export const LogoActionContext = createContext<(() => void) | undefined>(undefined);
