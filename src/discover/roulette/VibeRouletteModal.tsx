import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Easing, useSharedValue, withTiming } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { haptics } from '../../device/haptics';
import { useViewerPlace } from '../../device/place/viewerPlace';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { type DoorProps, openEvent } from '../../shell/doors';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { useWindow } from '../../ui/useWindow';
import { Landed } from './Landed';
import {
  candidates,
  endAngle,
  ROULETTE_SEGMENTS,
  type Segment,
  SPIN_MS,
  segmentLook,
  segmentOf,
  tickTimes,
} from './spin';
import { Wheel } from './Wheel';

const WIDTH = 358;
const NOTHING_MS = 500;
/** From this height on, pills in several lines leave the wheel whole. */
const ROOMY = 900;

/** For whoever can't decide: a wheel that lands on one of these events. */
export default function VibeRouletteModal({
  events,
  readComing,
  onSelectEvent = openEvent,
  onClose,
}: DoorProps<'roulette'>) {
  const roles = useRoles();
  const window = useWindow();
  const still = useReducedMotion();
  const place = useViewerPlace();
  const stands = useStanding();
  const { value: coming = [] } = useRead('coming', readComing);
  const [chosen, setChosen] = useState<Segment>('all');
  const [isSpinning, setSpinning] = useState(false);
  const [lit, setLit] = useState(0);
  const [result, setResult] = useState<Event | null>(null);
  const [isMissing, setMissing] = useState(false);
  const [hasSpun, setSpun] = useState(false);
  const angle = useSharedValue(0);
  const insets = useSafeAreaInsets();
  const isRoomy = !hasSpun && window.height - insets.top >= ROOMY;
  const timers = useRef<ReturnType<typeof setTimeout>[]>([]);
  const clear = () => timers.current.splice(0).forEach(clearTimeout);
  useEffect(() => clear, []);
  const after = (ms: number, act: () => void) => timers.current.push(setTimeout(act, ms));

  const size = Math.min(WIDTH, window.width - 2 * GUTTER) - 2 * SPACING.lg;
  const options = ROULETTE_SEGMENTS.map((key) => {
    const { label, icon, color } = segmentLook(key, roles.primary);
    return { key, label, icon, color };
  });

  const roll = () => {
    if (isSpinning) return;
    clear();
    setSpinning(true);
    setSpun(true);
    setResult(null);
    setMissing(false);
    angle.set(0);
    // They may have been called off, or sold out, since the list was read.
    const known = new Map(
      [...events, ...coming].map((event) => [event.id, eventStore.event(event.id) ?? event]),
    );
    const open = candidates([...known.values()].filter(stands), chosen, place, new Date());
    const pick = open[Math.floor(Math.random() * open.length)];
    if (!pick) {
      after(NOTHING_MS, () => {
        setSpinning(false);
        setMissing(true);
        haptics.warning();
      });
      return;
    }
    const segment = segmentOf(pick, chosen);
    const ms = still ? NOTHING_MS : SPIN_MS;
    if (!still) for (const at of tickTimes()) after(at, haptics.light);
    angle.set(withTiming(endAngle(segment), { duration: ms, easing: Easing.out(Easing.quad) }));
    after(ms, () => {
      setLit(segment);
      setResult(pick);
      setSpinning(false);
      haptics.success();
    });
  };

  return (
    <Sheet
      kind="dialog"
      width={WIDTH}
      title="Voru Roulette"
      closeOnVeil={false}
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
            onPress={roll}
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
          // The wheel is what matters: the pills make room for it, at the latest once it turns.
          wrap={isRoomy}
          bleed={isRoomy ? 0 : SPACING.lg}
          small
          label="Category preference"
          options={options}
          value={chosen}
          onChange={(key) => {
            if (isSpinning) return;
            setChosen(key);
            setMissing(false);
          }}
        />
        <View>
          <Wheel size={size} angle={angle} lit={isSpinning ? null : lit} />
          {result && <Landed event={result} size={size} />}
          <View style={styles.burst}>
            <GlitterBurst trigger={result?.id} size={size} />
          </View>
        </View>
        {isMissing && (
          <Text role="status" variant="caption" center>
            {chosen === 'all'
              ? 'Nothing here that you can still go to. Look again later.'
              : `No ${segmentLook(chosen, '').label} here that you can still go to. Try another category.`}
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
