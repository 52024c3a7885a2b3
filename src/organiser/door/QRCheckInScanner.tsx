import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Vibration, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { nightOf } from '../../core/time/time';
import { type Arrival, Door } from '../../data/events/door/door';
import { readTicketCode } from '../../data/events/door/ticketCode';
import type { EventCounts } from '../../data/events/eventCounts';
import { haptics } from '../../device/haptics';
import { TicketCamera } from '../../device/TicketCamera';
import { useInSight } from '../../device/useInSight';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { CameraLaunch } from './CameraLaunch';
import { ResultCard } from './ResultCard';
import { ScanFrame } from './ScanFrame';
import { useAdmission } from './useAdmission';
import { AT_THIS_DOOR, OTHER_EVENT, SCANNED, SCANNED_AGAIN } from './verdict';

/** A ticket that is still held up is not read twice. */
const COOLDOWN_MS = 2500;
const WELCOME = [0, 80, 60, 80];

interface QRCheckInScannerProps {
  eventId: string;
  /** Undefined while they could not be read. */
  counts: EventCounts | undefined;
  onArrival: (guest: Arrival) => void;
}

/** Lets guests in by the code of their ticket. */
export function QRCheckInScanner({ eventId, counts, onArrival }: QRCheckInScannerProps) {
  const roles = useRoles();
  const [isOn, setOn] = useState(false);
  const [isReady, setReady] = useState(false);
  const [fault, setFault] = useState<Error | null>(null);
  const isInSight = useInSight();
  const { verdict, isBusy, admit, show, clear } = useAdmission(onArrival);
  /** Who was let in here, by the night and their ids: a festival lets them in on each of its days. */
  const marks = useRef(new Map<string, string>());
  const readsFrom = useRef(0);

  const handle = async (userId: string, text: string) => {
    const mark = `${nightOf()} ${userId}`;
    const username = marks.current.get(mark);
    const ask = () => Door.byTicket(eventId, userId, text);
    const attempt = { eventId, guest: userId, ask };
    // Ask the backend again: another device may have undone the check-in.
    const result = await (username
      ? admit({ ...attempt, words: SCANNED_AGAIN, offline: { ok: false, msg: AT_THIS_DOOR, username } })
      : admit({ ...attempt, words: SCANNED }));
    if (!result) return;
    if (result.ok) Vibration.vibrate(WELCOME);
    else haptics.error();
    if (result.ok && result.username) marks.current.set(mark, result.username);
  };
  const onText = (text: string) => {
    const ticket = readTicketCode(text);
    if (!ticket || verdict || isBusy || Date.now() < readsFrom.current) return;
    readsFrom.current = Date.now() + COOLDOWN_MS;
    if (ticket.eventId === eventId) void handle(ticket.userId, text);
    else show(OTHER_EVENT);
  };
  const next = () => {
    clear();
    readsFrom.current = 0;
  };
  const turnOff = (why: Error | null = null) => {
    setOn(false);
    setReady(false);
    setFault(why);
    next();
  };

  return (
    <View style={styles.scanner}>
      <View style={[styles.head, { backgroundColor: roles.surface }]}>
        <View style={styles.title}>
          <Icon name="camera" size={14} color="muted" />
          <Text variant="over">QR Scanner</Text>
        </View>
        <View style={styles.count}>
          <Text variant="row" style={styles.checkedIn}>
            <Text variant="day">{counts ? grouped(counts.door) : '—'}</Text>
            {'  checked in today'}
          </Text>
          {counts && <Text variant="caption">{`of ${grouped(counts.going)}`}</Text>}
        </View>
      </View>
      <View style={styles.camera}>
        {isOn && isInSight && (
          <TicketCamera onReady={() => setReady(true)} onText={onText} onFault={turnOff} />
        )}
        {isOn && isInSight && !verdict && <ScanFrame isReady={isReady} scanning={isBusy} />}
        {isOn && (
          <IconButton
            kind="scrim"
            icon="x"
            label="Turn the camera off"
            onPress={() => turnOff()}
            style={styles.off}
          />
        )}
        {!isOn && (
          <CameraLaunch
            fault={fault}
            onOpen={() => {
              setFault(null);
              setOn(true);
            }}
          />
        )}
        {isBusy && !verdict && (
          <View role="status" aria-busy aria-label="Processing" style={styles.busy}>
            <ActivityIndicator size="large" color="#ffffff" />
          </View>
        )}
      </View>
      {verdict && <ResultCard result={verdict} onDismiss={next} />}
    </View>
  );
}

const styles = StyleSheet.create({
  scanner: { flex: 1, overflow: 'hidden' },
  head: { paddingHorizontal: SPACING.lg, paddingTop: SPACING.md, paddingBottom: SPACING.sm },
  title: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  count: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: SPACING.sm },
  checkedIn: { flexGrow: 1 },
  camera: { flex: 1, backgroundColor: '#000000' },
  off: { position: 'absolute', top: SPACING.md, right: SPACING.lg },
  busy: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
});
