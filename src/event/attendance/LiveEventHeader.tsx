import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { LiveDot } from '../../ui/LiveDot';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { realnessScore } from '../realness';
import type { EventPageProps } from '../useEventPage';

interface LiveEventHeaderProps extends EventPageProps {
  /** Undefined while loading. */
  arrivedCount?: number;
  isOpen: boolean;
  onToggle: () => void;
}

/**
 * Shows how many people have arrived at a running event, and a verdict. A tap expands or collapses the live
 * sections.
 */
export function LiveEventHeader({ page: { event }, arrivedCount, isOpen, onToggle }: LiveEventHeaderProps) {
  const colors = useColors();
  const { tier, label } = realnessScore({ vibes: event.vibe_count, going: event.going, here: arrivedCount });
  const verdict = arrivedCount !== undefined && (tier === 'real' || tier === 'hyped') ? label : '';
  const count = arrivedCount ? `${groupThousands(arrivedCount)} came` : '';
  return (
    <PressableScale
      accessibilityLabel={[`Live now: ${event.title}`, count, verdict].filter(Boolean).join(', ')}
      accessibilityState={{ expanded: isOpen }}
      aria-expanded={isOpen}
      scaleTo={0.98}
      onPress={onToggle}
      style={styles.head}
    >
      <View style={styles.text}>
        <LiveDot />
        <Text variant="label" style={styles.live}>
          LIVE NOW
        </Text>
        {!!count && (
          <Text variant="row" color={colors.ink(colors.success)}>
            {count}
          </Text>
        )}
        <Text variant="caption" numberOfLines={1}>
          {verdict}
        </Text>
      </View>
      <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  head: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingVertical: SPACING.sm,
  },
  // With large text, the verdict is below the counts.
  text: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: SPACING.sm,
  },
  live: { fontWeight: '900' },
});
