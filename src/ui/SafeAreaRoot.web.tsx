import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { readSafeAreaInsets } from './readSafeAreaInsets.web';

/**
 * Ends the page above the keyboard. Some browsers would cover the page with the keyboard and scroll it up.
 */
function fitAboveKeyboard() {
  const { height, scale } = visualViewport!;
  const visible = Math.round(height * scale);
  const isCovered = innerHeight - visible > 100;
  document.documentElement.style.height = isCovered ? `${visible}px` : '';
  if (isCovered) scrollTo(0, 0);
}

/**
 * Provides the safe area insets. Measures them before the first render, since measuring later would force a
 * layout of the whole page.
 */
export function SafeAreaRoot({ children }: { children: ReactNode }) {
  const [insets, setInsets] = useState(readSafeAreaInsets);
  useEffect(() => {
    const updateInsets = () => {
      const now = readSafeAreaInsets();
      setInsets((before) => (JSON.stringify(now) === JSON.stringify(before) ? before : now));
    };
    addEventListener('resize', updateInsets);
    visualViewport?.addEventListener('resize', fitAboveKeyboard);
    return () => {
      removeEventListener('resize', updateInsets);
      visualViewport?.removeEventListener('resize', fitAboveKeyboard);
    };
  }, []);
  return <SafeAreaInsetsContext value={insets}>{children}</SafeAreaInsetsContext>;
}
