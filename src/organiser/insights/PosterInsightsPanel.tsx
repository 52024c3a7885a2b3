import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { getHostTotals, getPosterInsights, type PosterInsights } from '../../data/events/posterInsights';
import { useRead } from '../../data/kit/useRead';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { SkeletonRows } from '../../ui/Skeleton';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { insightsShareText } from './insightsText';
import { PosterFans } from './PosterFans';
import { Stat } from './Stat';

const LIKE_COLOR = '#ec4899';

/** Holds only the totals until the user opens the fan list. */
type PartialInsights = Pick<PosterInsights, 'totals'> & Partial<PosterInsights>;
const hasTopFans = (insights: PartialInsights | undefined): insights is PosterInsights => !!insights?.topFans;

/** Reach and fans of an event, for its host and co-hosts. Collapsed by default. */
export default function PosterInsightsPanel({ event }: Pick<EventSlotProps, 'event'>) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  /** Keep the fans loaded after the panel is collapsed. */
  const [hasPeople, setPeople] = useState(false);
  const [isSending, startSending, endSending] = useBusy();
  const read = (): Promise<PartialInsights | undefined> =>
    hasPeople ? getPosterInsights(event.id) : getHostTotals(event.id);
  const { state, value, reload } = useRead(event.id, read, hasPeople ? 'people' : '');
  const totals = value?.totals;

  const toggle = () => {
    setOpen(!isOpen);
    setPeople(true);
  };
  const send = async () => {
    if (!startSending()) return;
    const insights = hasTopFans(value) ? value : await getPosterInsights(event.id);
    endSending();
    if (!insights) return showToast('The numbers could not be loaded. Try again.', 'error');
    await shareOrCopy({ message: insightsShareText(event.title, insights) });
  };

  return (
    <View
      role="region"
      aria-label="Poster insights"
      style={[
        styles.card,
        isOpen && styles.open,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <View style={styles.head}>
        <View style={styles.title}>
          <View style={styles.badge}>
            <Icon name="bar-chart-2" size={13} color={colors.ink(SIGNAL_COLORS.warning)} />
            <Text variant="over" color={colors.ink(SIGNAL_COLORS.warning)}>
              POSTER INSIGHTS
            </Text>
          </View>
          <Text variant="row" role="heading">
            Know Your Real Fans
          </Text>
        </View>
        {!!totals?.fans && (
          <Button
            kind="smallOutline"
            icon="share-2"
            label="Send"
            accessibilityLabel="Send the numbers"
            busy={isSending}
            onPress={() => void send()}
          />
        )}
        <IconButton
          kind="plain"
          icon={isOpen ? 'chevron-up' : 'chevron-down'}
          label={isOpen ? 'Close your real fans' : 'Show your real fans'}
          color={colors.muted}
          onPress={toggle}
        />
      </View>
      {isOpen && (
        <Text variant="caption">
          Real engagement on this poster — who likes, reacts and actually shows up. Not impressions.
        </Text>
      )}
      {state === 'error' && <InlineError title="The numbers could not be loaded" onRetry={reload} />}
      {(totals || state !== 'error') && (
        <View style={styles.stats}>
          <Stat label="Likes" value={totals?.likes} icon="heart" color={LIKE_COLOR} />
          <Stat label="Reactions" value={totals?.reactions} icon="zap" color="#8b5cf6" />
          <Stat label="Showed up" value={totals?.touchdowns} icon="map-pin" color={SIGNAL_COLORS.success} />
          <Stat label="Reached" value={totals?.reach} icon="eye" color={colors.primary} />
        </View>
      )}
      {isOpen &&
        (hasTopFans(value) ? (
          <PosterFans insights={value} likeColor={LIKE_COLOR} />
        ) : (
          state === 'loading' && <SkeletonRows avatar={40} />
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    paddingHorizontal: 14,
    paddingVertical: 12,
    gap: SPACING.sm,
  },
  open: { gap: SPACING.md },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  title: { flex: 1, minWidth: 0, gap: 2 },
  badge: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  stats: { flexDirection: 'row', gap: SPACING.xs },
});
