/*
 * Lays its children out in a centred row that wraps when it runs out of width.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';

export function Row({ children }: { children: ReactNode }) {
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 }}>{children}</View>
  );
}
