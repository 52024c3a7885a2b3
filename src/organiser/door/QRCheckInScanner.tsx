import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Vibration, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { nightOf } from '../../core/time/time';
import { type Arrival, Door } from '../../data/events/door/door';
import { readTicketCode } from '../../data/events/door/ticketCode';
import { haptics } from '../../device/haptics';
import { TicketCamera } from '../../device/TicketCamera';
import { useInSight } from '../../device/useInSight';
import { SPACING } from '../../theme';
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
  /** How many are in, by every door; undefined while nobody could say. */
  count: number | undefined;
  onArrival: (guest: Arrival) => void;
}

/** Lets guests in by the code of their ticket. */
export function QRCheckInScanner({ eventId, count, onArrival }: QRCheckInScannerProps) {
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
      {isOn && isInSight && <TicketCamera onReady={() => setReady(true)} onText={onText} onFault={turnOff} />}
      {isOn && isInSight && !verdict && <ScanFrame isReady={isReady} scanning={isBusy} />}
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
      <View style={styles.top}>
        <Icon name="camera" size={22} color="#ffffff" />
        <View style={styles.title}>
          <Text variant="row" color="#ffffff">
            QR Scanner
          </Text>
          <Text variant="cardBody" color="#ffffff">
            <Text variant="row" color="#ffffff">
              {count === undefined ? '—' : grouped(count)}
            </Text>
            {' checked in today'}
          </Text>
        </View>
        {isOn && <IconButton kind="scrim" icon="x" label="Turn the camera off" onPress={() => turnOff()} />}
      </View>
      {verdict && <ResultCard result={verdict} onDismiss={next} />}
    </View>
  );
}

const styles = StyleSheet.create({
  scanner: { flex: 1, backgroundColor: '#000000', overflow: 'hidden' },
  busy: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
  top: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.lg,
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
  title: { flex: 1 },
});
