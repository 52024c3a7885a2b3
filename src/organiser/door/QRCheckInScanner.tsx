/*
 * Runs the door camera and turns a ticket code it reads into a check-in attempt. A read text goes
 * from the camera to onText, which parses and filters it, then to handle, which sends it through
 * useAdmission; the verdict held by that hook brings up the result card. While a verdict is
 * showing, a request is running or the rescan delay lasts, further reads are dropped, so a ticket
 * held in view doesn't start a second attempt. Closing the card or stopping the camera runs next,
 * which clears the verdict and lifts the delay.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Vibration, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { dayOfNight } from '../../core/time/time';
import { type DoorGuest, GuestAdmission } from '../../data/events/door/guestAdmission';
import { parseTicketCode } from '../../data/events/door/ticketCode';
import type { EventCounts } from '../../data/events/eventCounts';
import { haptics } from '../../device/haptics';
import { TicketCamera } from '../../device/TicketCamera';
import { useIsAppVisible } from '../../device/useIsAppVisible';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { CameraStartPrompt } from './CameraStartPrompt';
import { ResultCard } from './ResultCard';
import { ScanFrame } from './ScanFrame';
import { useAdmission } from './useAdmission';
import { ALREADY_ADMITTED_TEXT, RESCAN_TEXTS, SCAN_TEXTS, WRONG_EVENT_VERDICT } from './verdict';

/** Time without scanning after a code was read, because the ticket is still in view. */
const RESCAN_DELAY_MS = 2500;
/**
 * On Android the numbers alternate between waiting and vibrating, in milliseconds: no wait, 80 on,
 * 60 off, 80 on.
 */
const SUCCESS_VIBRATION = [0, 80, 60, 80];

interface QRCheckInScannerProps {
  eventId: string;
  /** Undefined while loading or if the request failed. */
  counts: EventCounts | undefined;
  /**
   * Called by useAdmission only when the response reports a new admission, so scanning an admitted
   * guest again doesn't count them twice.
   */
  onArrival: (guest: DoorGuest) => void;
}

/** Checks guests in by their ticket's QR code. */
export function QRCheckInScanner({ eventId, counts, onArrival }: QRCheckInScannerProps) {
  const colors = useColors();
  const [isOn, setOn] = useState(false);
  const [isReady, setReady] = useState(false);
  const [cameraError, setCameraError] = useState<Error | null>(null);
  // The camera is mounted only while this is true. isOn keeps its value meanwhile, so the camera
  // returns by itself when the app is visible again.
  const isInSight = useIsAppVisible();
  const { verdict, isBusy, admit, show, clear } = useAdmission(onArrival);
  /**
   * Names of the guests admitted on this device, by night and user id. Festivals admit guests on each day.
   */
  const admittedGuests = useRef(new Map<string, string>());
  // Epoch milliseconds before which reads are dropped. A ref, because the camera can report the
  // same code again before a render has passed on the new isBusy.
  const readsFrom = useRef(0);

  const handle = async (userId: string, text: string) => {
    const admissionKey = `${dayOfNight()} ${userId}`;
    // A name here changes only the wording and the result shown while offline; the request is sent
    // either way.
    const username = admittedGuests.current.get(admissionKey);
    const request = () => GuestAdmission.admitByTicket(eventId, userId, text);
    const attempt = { eventId, guest: userId, request };
    // Ask the backend again: another device may have undone the check-in.
    const result = await (username
      ? admit({
          ...attempt,
          texts: RESCAN_TEXTS,
          offline: { ok: false, msg: ALREADY_ADMITTED_TEXT, username },
        })
      : admit({ ...attempt, texts: SCAN_TEXTS }));
    // Null means that the card was closed or a newer attempt began, so there must be no vibration
    // for a result nobody sees.
    if (!result) return;
    if (result.ok) Vibration.vibrate(SUCCESS_VIBRATION);
    else haptics.error();
    if (result.ok && result.username) admittedGuests.current.set(admissionKey, result.username);
  };
  const onText = (text: string) => {
    const ticket = parseTicketCode(text);
    // Texts that aren't tickets stop here without starting the delay, so a stray QR code doesn't
    // hold up the next guest.
    if (!ticket || verdict || isBusy || Date.now() < readsFrom.current) return;
    // Set before the request starts, and for tickets of other events too. A read at 10,000 blocks
    // further ones until 12,500, unless next resets the value sooner.
    readsFrom.current = Date.now() + RESCAN_DELAY_MS;
    if (ticket.eventId === eventId) void handle(ticket.userId, text);
    else show(WRONG_EVENT_VERDICT);
  };
  // Clearing also makes a running request outdated: its retries end and its late result is
  // ignored.
  const next = () => {
    clear();
    readsFrom.current = 0;
  };
  // The camera passes its error, which the start prompt then shows. The off button calls this
  // without an argument, so that its press event isn't taken for an error.
  const stopScanner = (why: Error | null = null) => {
    setOn(false);
    setReady(false);
    setCameraError(why);
    next();
  };

  return (
    <View style={styles.scanner}>
      <View style={[styles.head, { backgroundColor: colors.surface }]}>
        <View style={styles.title}>
          <Icon name="camera" size={14} color="muted" />
          <Text variant="over">QR Scanner</Text>
        </View>
        <View style={styles.count}>
          <Text variant="row" style={styles.checkedIn}>
            <Text variant="day">{counts ? groupThousands(counts.door) : '—'}</Text>
            {'  checked in today'}
          </Text>
          {counts && <Text variant="caption">{`of ${groupThousands(counts.going)}`}</Text>}
        </View>
      </View>
      <View style={styles.camera}>
        {isOn && isInSight && (
          <TicketCamera onReady={() => setReady(true)} onCode={onText} onError={stopScanner} />
        )}
        {isOn && isInSight && !verdict && <ScanFrame isReady={isReady} scanning={isBusy} />}
        {isOn && (
          <IconButton
            kind="scrim"
            icon="x"
            label="Turn the camera off"
            onPress={() => stopScanner()}
            style={styles.off}
          />
        )}
        {!isOn && (
          <CameraStartPrompt
            error={cameraError}
            onOpen={() => {
              setCameraError(null);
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
