import { createContext, useContext } from './react';

/** How much notches and bars take of each edge; `Opening` reads it. */
export const SafeAreaInsetsContext = createContext({ top: 0, right: 0, bottom: 0, left: 0 });
export const useSafeAreaInsets = () => useContext(SafeAreaInsetsContext);
