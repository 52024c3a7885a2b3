import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Easing, useSharedValue, withTiming } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { haptics } from '../../device/haptics';
import { useViewerLocation } from '../../device/place/viewerLocation';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { openEvent, type ScreenProps } from '../../shell/screens';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { useWindow } from '../../ui/useWindow';
import { RouletteWheel } from './RouletteWheel';
import {
  finalAngle,
  ROULETTE_SEGMENTS,
  type RouletteSegment,
  rouletteCandidates,
  SPIN_DURATION_MS,
  segmentAppearance,
  segmentIndexOf,
  wheelTickTimes,
} from './spin';
import { WinningEvent } from './WinningEvent';

const DIALOG_WIDTH = 358;
const EMPTY_RESULT_DELAY_MS = 500;
/** From this height, category pills can wrap without shrinking the wheel. */
const MIN_ROOMY_HEIGHT = 900;

/** Wheel that selects one of these events at random. */
export default function VibeRouletteModal({
  events,
  readUpcomingEvents,
  onSelectEvent = openEvent,
  onClose,
}: ScreenProps<'roulette'>) {
  const colors = useColors();
  const windowSize = useWindow();
  const reducedMotion = useReducedMotion();
  const viewerPosition = useViewerLocation();
  const isListed = useIsEventListed();
  const { value: upcomingEvents = [] } = useRead('coming', readUpcomingEvents);
  const [selectedSegment, setSelectedSegment] = useState<RouletteSegment>('all');
  const [isSpinning, setSpinning] = useState(false);
  const [highlightedIndex, setHighlightedIndex] = useState(0);
  const [result, setResult] = useState<Event | null>(null);
  const [hasNoResult, setNoResult] = useState(false);
  const [hasSpun, setSpun] = useState(false);
  const angle = useSharedValue(0);
  const insets = useSafeAreaInsets();
  const hasSpace = !hasSpun && windowSize.height - insets.top >= MIN_ROOMY_HEIGHT;
  const timers = useRef<ReturnType<typeof setTimeout>[]>([]);
  const clearTimers = () => timers.current.splice(0).forEach(clearTimeout);
  useEffect(() => clearTimers, []);
  const runAfter = (ms: number, act: () => void) => timers.current.push(setTimeout(act, ms));

  const size = Math.min(DIALOG_WIDTH, windowSize.width - 2 * GUTTER) - 2 * SPACING.lg;
  const options = ROULETTE_SEGMENTS.map((key) => {
    const { label, icon, color } = segmentAppearance(key, colors.primary);
    return { key, label, icon, color };
  });

  const spinWheel = () => {
    if (isSpinning) return;
    clearTimers();
    setSpinning(true);
    setSpun(true);
    setResult(null);
    setNoResult(false);
    angle.set(0);
    // Events may have been cancelled or sold out since the list was loaded.
    const knownEvents = new Map(
      [...events, ...upcomingEvents].map((event) => [event.id, eventStore.event(event.id) ?? event]),
    );
    const open = rouletteCandidates(
      [...knownEvents.values()].filter(isListed),
      selectedSegment,
      viewerPosition,
      new Date(),
    );
    const pickedEvent = open[Math.floor(Math.random() * open.length)];
    if (!pickedEvent) {
      runAfter(EMPTY_RESULT_DELAY_MS, () => {
        setSpinning(false);
        setNoResult(true);
        haptics.warning();
      });
      return;
    }
    const segment = segmentIndexOf(pickedEvent, selectedSegment);
    const ms = reducedMotion ? EMPTY_RESULT_DELAY_MS : SPIN_DURATION_MS;
    if (!reducedMotion) for (const tickTime of wheelTickTimes()) runAfter(tickTime, haptics.light);
    angle.set(withTiming(finalAngle(segment), { duration: ms, easing: Easing.out(Easing.quad) }));
    runAfter(ms, () => {
      setHighlightedIndex(segment);
      setResult(pickedEvent);
      setSpinning(false);
      haptics.success();
    });
  };

  return (
    <Sheet
      kind="dialog"
      width={DIALOG_WIDTH}
      title="Voru Roulette"
      closeOnBackdrop={false}
      onClose={onClose}
      footer={
        <>
          {result && (
            <Button
              label="Open Event Details"
              icon="arrow-right"
              iconAt="end"
              onPress={() => {
                onClose();
                onSelectEvent(result);
              }}
            />
          )}
          <Button
            kind={result ? 'secondary' : 'primary'}
            icon="play"
            label="Spin the Wheel"
            busy={isSpinning}
            onPress={spinWheel}
          />
        </>
      }
    >
      <View style={styles.page}>
        {!hasSpun && (
          <Text variant="cardBody" color="muted">
            No plans tonight? Pick a category preference and spin the wheel to discover your next destination.
          </Text>
        )}
        <ChipRow
          // On small screens, the pills stay in one scrolling row to leave room for the wheel.
          wrap={hasSpace}
          bleed={hasSpace ? 0 : SPACING.lg}
          small
          label="Category preference"
          options={options}
          value={selectedSegment}
          onChange={(key) => {
            if (isSpinning) return;
            setSelectedSegment(key);
            setNoResult(false);
          }}
        />
        <View>
          <RouletteWheel size={size} angle={angle} highlightedIndex={isSpinning ? null : highlightedIndex} />
          {result && <WinningEvent event={result} size={size} />}
          <View style={styles.burst}>
            <GlitterBurst trigger={result?.id} size={size} />
          </View>
        </View>
        {hasNoResult && (
          <Text role="status" variant="caption" center>
            {selectedSegment === 'all'
              ? 'Nothing here that you can still go to. Look again later.'
              : `No ${segmentAppearance(selectedSegment, '').label} here that you can still go to. Try another category.`}
          </Text>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.md, paddingTop: SPACING.xs },
  burst: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
});
