/*
 * Renders a status box for as long as useIdentity reports a hidden state, and nothing otherwise.
 * The title and caption follow from two values: whether hiding is still going on, and whether the
 * profile already shows a setting that was switched on again. The button that calls comeBack
 * appears only once hiding is done.
 */
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

/** Status after "Disappear now", with a button to undo it. */
export function UndoDisappear() {
  const colors = useColors();
  const { hidden, comeBack } = useIdentity();
  const { profile } = useAuth();
  const [busy, startWork, endWork] = useBusy();
  // Stands after the hooks, as React needs the same hooks in the same order on each render.
  if (!hidden) return null;

  const undo = async () => {
    // When startWork returns false the press ends here, so comeBack isn't called for it.
    if (!startWork()) return;
    await comeBack();
    endWork();
  };
  // Any other non-empty value counts as done. With 'gone', before_panic null and is_discoverable
  // true, isShown is false and the title reads "You're invisible"; once before_panic is set, the
  // same switch makes it "You're a Ghost".
  const isGoing = hidden === 'going';
  // Ignore the switches until the profile is refetched, as they still have their old values.
  const isShown =
    !!profile?.before_panic && (profile.is_discoverable || profile.show_online || profile.share_events);
  // While hiding is going on, its texts win over isShown, since the switches say nothing about the
  // outcome yet.
  return (
    <View role="status" style={[styles.box, { backgroundColor: colors.fill }]}>
      <View style={styles.line}>
        <Icon name={isGoing ? 'loader' : 'eye-off'} size={18} color="muted" />
        <View style={styles.text}>
          <Text variant="row">
            {isGoing ? 'Going invisible…' : isShown ? "You're a Ghost" : "You're invisible"}
          </Text>
          <Text variant="caption">
            {isGoing
              ? 'Others may still see you. This device no longer shares your location. The rest follows once you are connected.'
              : isShown
                ? 'Others see an alias, and what you have switched on again.'
                : 'Nobody can find you, see you online or see where you are, except people who need your name: the team of an event you go to, and your driver. Block them to hide from them as well. Events that you host still name you. If you drive others tonight, they were told that the lift is off.'}
          </Text>
        </View>
      </View>
      {!isGoing && (
        <Button kind="secondary" icon="rotate-ccw" label="Bring me back" busy={busy} wide onPress={undo} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: RADIUS.input, padding: SPACING.md, gap: ROW_GAP },
  line: { flexDirection: 'row', gap: ROW_GAP },
  text: { flex: 1, minWidth: 0, gap: 2 },
});
