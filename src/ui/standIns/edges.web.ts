import { createContext, useContext } from 'react';

/**
 * Stands in for the package that measures notches and bars on phones (`metro.config.js`); here `ScreenEdges` reads them
 * from the browser.
 */
export const SafeAreaInsetsContext = createContext({ top: 0, right: 0, bottom: 0, left: 0 });
export const useSafeAreaInsets = () => useContext(SafeAreaInsetsContext);
