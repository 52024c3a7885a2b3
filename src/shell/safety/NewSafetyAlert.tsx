import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { COLUMN_WIDTH, GUTTER, Z_INDEX } from '../../theme';
import { useAuth } from '../session/useAuth';
import { SafetyAlertBanner } from './SafetyAlertBanner';
import { useSafetyAlert } from './safetyAlert';
import { useSafetyAlertUpdates } from './useSafetyAlertUpdates';

/** Leaves room for the buttons at the top of screens and sheets. */
const HEADER_HEIGHT = 56;

/** Shows an alert that arrives while the app is open above all screens, until it is closed. */
export default function NewSafetyAlert() {
  const { profile, loading, user } = useAuth();
  useSafetyAlertUpdates(profile?.suburb || profile?.location, !loading || (!!user && !!profile));
  const { alert, isNew } = useSafetyAlert();
  const { top } = useSafeAreaInsets();
  if (!alert || !isNew) return null;
  return (
    <View pointerEvents="box-none" style={[styles.place, { top: top + HEADER_HEIGHT }]}>
      <View style={styles.alert}>
        <SafetyAlertBanner key={alert.id} alert={alert} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: GUTTER, right: GUTTER, zIndex: Z_INDEX.modal, alignItems: 'center' },
  alert: { width: '100%', maxWidth: COLUMN_WIDTH.sheet },
});
