import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { alpha, GOLD, GUTTER, ROW_GAP, useColors } from '../../theme';
import { GlassView } from '../../ui/glass/GlassView';
import { Text } from '../../ui/Text';

interface Props {
  title: string;
  /** Adds a golden tint. */
  isHighlighted?: boolean;
  children: ReactNode;
}

export function GoldPanel({ title, isHighlighted, children }: Props) {
  const colors = useColors();
  return (
    <GlassView tint={isHighlighted ? GOLD : null} style={[styles.panel, { borderColor: alpha(GOLD, 0.4) }]}>
      <Text variant="heading" color={colors.ink(GOLD)}>
        {title}
      </Text>
      {children}
    </GlassView>
  );
}

const styles = StyleSheet.create({ panel: { gap: ROW_GAP, padding: GUTTER } });
