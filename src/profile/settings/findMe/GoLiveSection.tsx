import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../../core/hooks/useBusy';
import { showToast } from '../../../core/toast';
import { haptics } from '../../../device/haptics';
import { isOffline } from '../../../device/network/connection';
import { LocationService } from '../../../device/place/locationService';
import { useIdentity } from '../../../shell/identity/useIdentity';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Text } from '../../../ui/Text';
import { usePrivacySwitches } from '../usePrivacySwitches';

/**
 * Live status: solid green means that nearby people can see the user. Settings that prevent this can be
 * changed here.
 */
export function GoLiveSection() {
  const colors = useColors();
  const { identityMode, isLive, goLive, retractBeacon, setIdentityMode, hidden } = useIdentity();
  const switches = usePrivacySwitches();
  const [busy, startWork, endWork] = useBusy();
  const isFound = switches.isOn('is_discoverable');
  const isGhost = identityMode === 'ghost';

  const start = async () => {
    if (!startWork()) return;
    const fix = await LocationService.requestAndGet();
    const isOn = !!fix && (await goLive(fix));
    endWork();
    if (!fix)
      return showToast('Nobody nearby can see you without a position. Allow it for this app.', 'error');
    if (!isOn) return showToast('Could not go live — please try again.', 'error');
    haptics.success();
    showToast("You're live — nearby vibers can see you for the next hour.", 'success');
  };
  const stop = () => {
    retractBeacon();
    // Offline, others still see the user; a separate notice says so.
    if (isOffline()) return;
    if (identityMode !== 'public') return showToast('You went off the radar.', 'success');
    showToast('You went off the radar. “Discoverable” still lets others find you nearby.', 'success', 6000);
  };

  // Minors can't go live; the "Discoverable" switch explains why.
  if (switches.isMinor || switches.isAgeMissing) return null;
  return (
    <View style={styles.group}>
      <Text variant="heading" style={styles.heading}>
        Put Me Out There
      </Text>
      <Text variant="caption">When active, nearby vibers can discover your profile in real time.</Text>
      <Button
        kind={isFound ? 'soft' : 'secondary'}
        icon={isFound ? 'radio' : 'wifi-off'}
        label={isFound ? "Discoverable — I'm out there" : 'Hidden — Go invisible'}
        disabled={switches.disabled}
        wide
        onPress={() => switches.set('is_discoverable', !isFound)}
      />
      {isLive ? (
        <>
          <Button
            icon="map-pin"
            label="I'm here — live now (tap to stop)"
            color={colors.success}
            wide
            onPress={stop}
          />
          <Text variant="caption">Nearby vibers can see you live. Auto-stops after an hour.</Text>
        </>
      ) : (
        <Button
          kind="soft"
          color={colors.success}
          icon="map-pin"
          label="I'm here — go live"
          busy={busy}
          disabled={!isFound || isGhost || switches.disabled}
          wide
          onPress={start}
          style={styles.big}
        />
      )}
      {!isFound && !switches.disabled && (
        <MissingRequirement
          text="Going live needs “Discoverable”."
          action="Turn on"
          onPress={() => switches.set('is_discoverable', true)}
        />
      )}
      {isGhost && hidden !== 'going' && (
        <MissingRequirement
          text="Nobody sees a Ghost live."
          action="Go Public"
          onPress={() => void setIdentityMode('public').catch(() => {})}
        />
      )}
    </View>
  );
}

function MissingRequirement({
  text,
  action,
  onPress,
}: {
  text: string;
  action: string;
  onPress: () => void;
}) {
  const colors = useColors();
  return (
    <View style={[styles.missing, { backgroundColor: colors.fill }]}>
      <Text variant="caption" style={styles.text}>
        {text}
      </Text>
      <Button kind="smallOutline" label={action} onPress={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: SPACING.sm },
  heading: { marginBottom: SPACING.sm },
  // Same height as the button that replaces it.
  big: { minHeight: 50 },
  missing: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: RADIUS.input,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  text: { flex: 1, minWidth: 0 },
});
