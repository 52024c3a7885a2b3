import { type ReactNode, useContext } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { RING, ROW_GAP } from '../../theme';
import { FeedContext } from '../feedContext';

interface RailProps {
  label: string;
  /** How far it reaches beyond what it stands in; to the screen edge, when left out. */
  bleed?: number;
  children: ReactNode;
}

/** Cards side by side, scrolled sideways. */
export function Rail({ label, bleed, children }: RailProps) {
  const shared = useContext(FeedContext);
  const reach = bleed ?? shared?.space.bleed ?? 0;
  return (
    <ScrollView
      horizontal
      role="list"
      aria-label={label}
      showsHorizontalScrollIndicator={false}
      style={{ marginHorizontal: -reach, marginVertical: -RING }}
      contentContainerStyle={[styles.rail, { paddingHorizontal: reach }]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ rail: { gap: ROW_GAP, paddingVertical: RING } });
