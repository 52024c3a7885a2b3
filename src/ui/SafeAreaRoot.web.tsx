import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { readSafeAreaInsets } from './readSafeAreaInsets.web';

/**
 * Some browsers cover the page with the keyboard and scroll it up. Ends the page above the keyboard instead.
 */
function fitAboveKeyboard() {
  const { height, scale } = visualViewport!;
  const visible = Math.round(height * scale);
  const isCovered = innerHeight - visible > 100;
  document.documentElement.style.height = isCovered ? `${visible}px` : '';
  if (isCovered) scrollTo(0, 0);
}

/** Measures the insets before the first render; measuring later would force a layout of the whole page. */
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
