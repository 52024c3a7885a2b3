/*
 * Builds the safety screen: a button to disappear, a way to undo it, the emergency contacts, the
 * current visibility and a list of protections. The visibility comes from useIdentity, where a
 * `hidden` value of 'going' takes precedence over the identity mode: it removes the red button and
 * changes the status dot and text. The profile row serves only to tell whether the user is a
 * minor, which selects the wording of a protection.
 */
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isMinor } from '../../data/people/age';
import { useIdentity } from '../../shell/identity/useIdentity';
import { openScreen, type ScreenProps } from '../../shell/screens';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { UndoDisappear } from './UndoDisappear';
import { useDisappear } from './useDisappear';

/**
 * Keyed by identity mode, so each mode needs an entry to have a status text. Key and label can
 * differ: 'celebrity' is shown as Incognito.
 */
const MODE_LABELS = { public: 'Public', ghost: 'Ghost (anonymous)', celebrity: 'Incognito (hidden)' };

/**
 * Wording only: nothing here switches a protection on, so the texts have to be kept in step with
 * the behaviour they describe. They are drawn in this order, and the title doubles as the React
 * key, so it must be unique. Where `until18` is given, minors see it instead of `body`.
 */
const ALWAYS_ON_PROTECTIONS = [
  {
    icon: 'message-circle',
    title: 'No cold messages',
    body: 'Strangers can send three lines until you let them in.',
    until18:
      'Until you turn 18, only people you follow can write to you. Those who follow you back see where you go only while "Share events" is on.',
  },
  {
    icon: 'user-x',
    title: 'Silent, two-way block',
    body: "Block anyone — you both vanish from each other, and they're never told.",
  },
  {
    icon: 'eye-off',
    title: 'You choose who sees you',
    body: 'Ghost counts you in but anonymously; Incognito hides you unless you Drop a Beacon.',
  },
  {
    icon: 'flag',
    title: 'One-tap report',
    body: 'Report from any screen — trust-weighted, and dodgy content auto-hides fast.',
  },
  {
    icon: 'shield',
    title: '18+ at the door',
    body: 'Age is checked before entry. Your profile never shows your exact age.',
  },
  {
    icon: 'navigation',
    title: 'Safe ride home',
    body: 'Event pages show who goes your way, and a shared lift needs a yes from both sides.',
  },
];

/** Emergency contacts, privacy protections and the "disappear" button. */
export default function SafetyHubModal({ onClose }: ScreenProps<'safety'>) {
  const colors = useColors();
  const { identityMode, beaconActive, hidden } = useIdentity();
  // A Beacon changes the status only for Incognito. With an active Beacon in ghost mode, the text
  // remains "Ghost (anonymous)".
  const isShown = identityMode === 'celebrity' && beaconActive;
  const visibilityText = isShown
    ? 'Incognito, but your Beacon shows you to others'
    : MODE_LABELS[identityMode];
  // Can be the cached copy, or null as long as neither the session nor the cache has a row.
  const row = useOwnProfileRow();
  // Judged against the current time rather than stored, so the adult wording appears without a
  // change to the profile once the user is old enough.
  const isYoung = useNow((now) => isMinor(row, now));
  const vanish = useDisappear();
  const disappear = async () => {
    // Closes the sheet only if disappearing is reported as done. Otherwise it stays open, with the
    // status still in view.
    if (await vanish()) onClose();
  };

  // With `hidden` at 'going' the red button is not drawn, so disappearing can't be started a
  // second time from here, while UndoDisappear is rendered in every state. The dot takes the
  // warning colour in two cases: while the user is going invisible, and when a Beacon shows
  // somebody who is Incognito. Opening the emergency contacts does not call `onClose`, so this
  // sheet isn't asked to close.
  return (
    <Sheet title="Your Safety" maxHeight={0.88} onClose={onClose}>
      <Text color="muted">
        You're protected by default. Here's how — and how to vanish instantly if you ever need to.
      </Text>
      <View style={styles.actions}>
        {hidden !== 'going' && (
          <PressableScale
            accessibilityRole="button"
            accessibilityLabel="Disappear now"
            accessibilityHint="Makes you invisible everywhere"
            onPress={disappear}
            style={[styles.vanish, { backgroundColor: colors.dangerSolid }]}
          >
            <Icon name="eye-off" size={24} color="#ffffff" />
            <View style={styles.fill}>
              <Text variant="heading" color="#ffffff">
                Disappear now
              </Text>
              <Text variant="caption" color="#ffffff">
                Instantly invisible everywhere — Ghost + cleared presence
              </Text>
            </View>
          </PressableScale>
        )}
        <UndoDisappear />
        <PressableScale
          accessibilityRole="button"
          accessibilityLabel="Emergency contacts & SOS"
          onPress={() => openScreen('emergency', {})}
          style={[styles.help, { backgroundColor: colors.fillStrong }]}
        >
          <Icon name="phone" size={20} color={colors.ink(colors.danger)} />
          <Text variant="row" style={styles.fill}>
            Emergency contacts & SOS
          </Text>
          <Icon name="chevron-right" size={17} color="muted" />
        </PressableScale>
      </View>
      <View style={styles.status}>
        <View
          style={[
            styles.dot,
            { backgroundColor: hidden === 'going' || isShown ? colors.warning : colors.success },
          ]}
        />
        <Text color="muted" style={styles.fill}>
          You're currently{' '}
          <Text color="primaryInk" style={styles.bold}>
            {hidden === 'going' ? 'going invisible' : visibilityText}
          </Text>
        </Text>
      </View>
      <Text variant="over" color="muted" role="heading">
        ALWAYS ON
      </Text>
      <View style={styles.list}>
        {ALWAYS_ON_PROTECTIONS.map(({ icon, title, body, until18 }) => (
          <View key={title} style={styles.protection}>
            <View style={[styles.tile, { backgroundColor: colors.fill }]}>
              <Icon name={icon} size={18} color="primaryInk" />
            </View>
            <View style={styles.fill}>
              <Text variant="row">{title}</Text>
              <Text variant="caption">{(isYoung && until18) || body}</Text>
            </View>
          </View>
        ))}
      </View>
    </Sheet>
  );
}

/**
 * In `fill`, the minimum width of 0 matters on the web, where a flex item otherwise won't shrink
 * below its content and long text would push the icons out of the row.
 */
const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0 },
  actions: { gap: SPACING.sm, marginTop: GUTTER },
  vanish: {
    minHeight: 76,
    borderRadius: 20,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: GUTTER,
    paddingVertical: SPACING.sm,
  },
  help: {
    minHeight: 60,
    borderRadius: 20,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: GUTTER,
  },
  status: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginVertical: GUTTER },
  dot: { width: 9, height: 9, borderRadius: 5 },
  bold: { fontWeight: '800' },
  list: { gap: GUTTER, marginTop: ROW_GAP },
  protection: { flexDirection: 'row', gap: ROW_GAP },
  tile: { width: 36, height: 36, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
});
