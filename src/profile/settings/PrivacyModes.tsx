import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { UNLISTED } from '../../shell/identity/modes';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useRoles } from '../../theme';
import { THIRD } from '../../ui/ChoiceTile';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { ToggleRow } from '../../ui/ToggleRow';
import { useOwnRow } from '../page/useOwnRow';

/** Public, Ghost or Incognito, and the beacon that shows somebody hidden. */
export function PrivacyModes() {
  const roles = useRoles();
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
  const row = useOwnRow();
  const isListed = row?.is_discoverable !== false && row?.share_events !== false;
  const loading = reading || hidden === 'going';
  const [busy, startWork, endWork] = useBusy();

  const choose = async (key: string) => {
    if (!startWork()) return;
    await setIdentityMode(key).catch(() =>
      tell('This device could not keep your choice. It holds until you close the app.', 'warning'),
    );
    endWork();
  };

  return (
    <>
      <View role="radiogroup" aria-label="Who sees you" {...choiceKeys} style={styles.row}>
        {Object.entries(allModes).map(([key, { label, icon, color }]) => {
          const chosen = key === identityMode && !loading;
          const ink = chosen ? roles.softInk(color) : roles.muted;
          return (
            <PressableScale
              key={key}
              accessibilityRole="radio"
              accessibilityLabel={label}
              accessibilityState={{ checked: chosen, disabled: loading || busy }}
              disabled={loading || busy}
              tabIndex={tabStop(chosen || (loading && key === 'public'))}
              haptic=""
              onPress={() => choose(key)}
              style={[
                styles.tile,
                {
                  backgroundColor: chosen ? roles.soft(color) : roles.fill,
                  borderColor: chosen ? color : 'transparent',
                },
              ]}
            >
              <Icon name={icon} size={22} color={ink} />
              <Text variant="label" color={chosen ? ink : 'text'} numberOfLines={1}>
                {label}
              </Text>
            </PressableScale>
          );
        })}
      </View>
      <Text variant="caption">
        {identityMode === 'public' && !isListed ? UNLISTED : modeConfig.description}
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

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: {
    flex: 1,
    ...THIRD,
    minHeight: 68,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: 14,
    borderWidth: 2,
    paddingHorizontal: 4,
  },
});
