/*
 * Lets the user choose one identity mode from a group of radio tiles and explains the current one
 * below. The identity hook owns the mode and the beacon; this component adds a guard against
 * overlapping choices and hides the selection while the mode is unsettled. The profile row matters
 * only for the text: a public user who is not listed gets a different description. The beacon
 * switch appears only in the mode with the key "celebrity".
 */
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { UNLISTED_DESCRIPTION } from '../../shell/identity/modes';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useColors } from '../../theme';
import { THIRD_WIDTH_STYLE } from '../../ui/ChoiceTile';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { ToggleRow } from '../../ui/ToggleRow';
import { useOwnProfileRow } from '../page/useOwnProfileRow';

/** Public, Ghost or Incognito mode, and the beacon that makes Incognito users visible. */
export function PrivacyModes() {
  const colors = useColors();
  const {
    identityMode,
    modeConfig,
    allModes,
    beaconActive,
    loading: reading,
    hidden,
    setIdentityMode,
    dropBeacon,
    retractBeacon,
  } = useIdentity();
  const row = useOwnProfileRow();
  // Only an explicit false counts as unlisted. While the row is loading or a column is empty, the
  // user counts as listed, so the other description does not flash up.
  const isListed = row?.is_discoverable !== false && row?.share_events !== false;
  // A disappearance in progress is treated like loading, because the mode is about to change and a
  // tap now would compete with it.
  const loading = reading || hidden === 'going';
  const [busy, startWork, endWork] = useBusy();

  const choose = async (key: string) => {
    // Stops a second tap that arrives before the disabled state has been rendered.
    if (!startWork()) return;
    // The rejection is handled right here, so `endWork` below still runs and the tiles become
    // usable again after a failed save.
    await setIdentityMode(key).catch(() =>
      showToast(
        'Your choice could not be saved on this device. It applies until you close the app.',
        'warning',
      ),
    );
    endWork();
  };

  return (
    <>
      <View role="radiogroup" aria-label="Who sees you" {...arrowKeyNavigation} style={styles.row}>
        {Object.entries(allModes).map(([key, { label, icon, color }]) => {
          // While loading no tile is marked, so none claims a mode that may be wrong. The keyboard
          // still needs one tab stop in the group, and the "public" tile takes it for that time.
          const isSelected = key === identityMode && !loading;
          // The icon has the mode's colour only when selected; otherwise it is muted and the label
          // uses the normal text colour.
          const ink = isSelected ? colors.softInk(color) : colors.muted;
          return (
            <PressableScale
              key={key}
              accessibilityRole="radio"
              accessibilityLabel={label}
              accessibilityState={{ checked: isSelected, disabled: loading || busy }}
              disabled={loading || busy}
              tabIndex={rovingTabIndex(isSelected || (loading && key === 'public'))}
              haptic=""
              onPress={() => choose(key)}
              style={[
                styles.tile,
                {
                  backgroundColor: isSelected ? colors.soft(color) : colors.fill,
                  borderColor: isSelected ? color : 'transparent',
                },
              ]}
            >
              <Icon name={icon} size={22} color={ink} />
              <Text variant="label" color={isSelected ? ink : 'text'} numberOfLines={1}>
                {label}
              </Text>
            </PressableScale>
          );
        })}
      </View>
      <Text variant="caption">
        {identityMode === 'public' && !isListed ? UNLISTED_DESCRIPTION : modeConfig.description}
      </Text>
      {identityMode === 'celebrity' && (
        <ToggleRow
          icon="radio"
          title="Drop a Beacon"
          caption={beaconActive ? 'Others see you now' : 'Nobody sees you now'}
          value={beaconActive}
          onChange={(on) => (on ? dropBeacon() : retractBeacon())}
        />
      )}
    </>
  );
}

/**
 * Each tile has a border of 2 at all times, transparent when not selected, so choosing a mode does
 * not shift the layout. Tiles wrap when they do not fit beside each other.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: {
    flex: 1,
    ...THIRD_WIDTH_STYLE,
    minHeight: 68,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: 14,
    borderWidth: 2,
    paddingHorizontal: 4,
  },
});
