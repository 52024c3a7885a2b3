import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { groupThousands } from '../../core/text/numbers';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { LazySheet } from '../../ui/overlay/LazySheet';
import { Pill } from '../../ui/Pill';
import { PressableScale } from '../../ui/PressableScale';
import { StatRow } from '../../ui/StatRow';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { TouchDownCard, TouchDownCardTitle } from './TouchDownCard';
import { usePastTouchDowns } from './usePastTouchDowns';
import { buildWrapped, buildWrappedShareText, countNightsByMonth, recapYearOf } from './wrapped';

const loadWrappedStory = () => import('../story/NightlifeWrappedModal');

/** Long names are cut off, so that the count stays visible. */
function Line({ label, value, times = '' }: { label: string; value: string; times?: string }) {
  return (
    <View style={styles.line}>
      <Text variant="cardBody" color="muted" style={styles.label}>
        {label}
      </Text>
      <Text variant="row" numberOfLines={1} style={styles.value}>
        {value}
      </Text>
      {!!times && (
        <Text variant="row" style={styles.times}>
          {`·${times}`}
        </Text>
      )}
    </View>
  );
}

/** The user's yearly recap; opens its story. */
export default function WrappedCard(slotProps: ProfileSlotProps) {
  const { primary } = useColors();
  const [isOpen, setOpen] = useState(false);
  const entries = usePastTouchDowns(slotProps).map((night) => ({
    ...night,
    venue: night?.venue_name,
    scene: night?.category,
  }));
  const now = useMinute().getTime();
  const wrapped = buildWrapped(entries, now, { year: recapYearOf(entries, now) });
  const { year, total, venueCount, cityCount, topVenue, topScene, busiestMonth, headline } = wrapped;
  if (total === 0) return null;
  return (
    <TouchDownCard label={`${year} Wrapped`} color={primary}>
      <PressableScale
        accessibilityLabel={`${year} Wrapped: ${headline}. Open the story recap`}
        onPress={() => setOpen(true)}
        scaleTo={0.98}
        style={styles.all}
      >
        <View style={styles.head}>
          <TouchDownCardTitle icon="award" title={`${year} Wrapped`} />
        </View>
        <Text variant="title" role="none" color="primaryInk">
          {headline}
        </Text>
        <StatRow
          stats={[
            { label: 'nights out', value: groupThousands(total) },
            { label: 'venues', value: groupThousands(venueCount) },
            { label: 'cities', value: groupThousands(cityCount) },
          ]}
        />
        {topVenue && <Line label="Home base" value={topVenue.name} times={`${topVenue.count}×`} />}
        {topScene && <Line label="Your scene" value={topScene.name} />}
        {busiestMonth && (
          <Line label="Biggest month" value={busiestMonth.name} times={`${busiestMonth.count}`} />
        )}
        <View style={styles.foot}>
          <Icon name="play" size={14} color="primaryInk" />
          <Text variant="label" color="primaryInk">
            Tap to view story recap
          </Text>
        </View>
      </PressableScale>
      <View style={styles.share}>
        <Pill
          small
          icon="share-2"
          label="Share"
          accessibilityLabel="Share your Wrapped"
          onPress={() => void shareOrCopy({ message: buildWrappedShareText(wrapped) })}
        />
      </View>
      {isOpen && (
        <LazySheet
          load={loadWrappedStory}
          props={{
            wrappedData: wrapped,
            months: countNightsByMonth(entries, year),
            onClose: () => setOpen(false),
          }}
        />
      )}
    </TouchDownCard>
  );
}

const styles = StyleSheet.create({
  // Makes the whole card pressable.
  all: { gap: ROW_GAP, margin: -GUTTER, padding: GUTTER, borderRadius: 22 },
  head: { minHeight: 32, justifyContent: 'center', paddingRight: 96 },
  line: { flexDirection: 'row' },
  label: { flexGrow: 1, flexShrink: 0, paddingRight: GUTTER },
  value: { flexShrink: 1 },
  times: { flexShrink: 0, marginLeft: 5 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingTop: SPACING.xs },
  share: { position: 'absolute', top: GUTTER, right: GUTTER },
});
