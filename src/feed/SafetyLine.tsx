import { type StyleProp, View, type ViewStyle } from 'react-native';
import { SafetyAlertBanner } from '../shell/safety/SafetyAlertBanner';
import { useSafetyAlert } from '../shell/safety/safetyAlert';

/** The alert that was there when the app opened; a new one floats. */
export default function SafetyLine({ style }: { style?: StyleProp<ViewStyle> }) {
  const { alert, isNew } = useSafetyAlert();
  if (!alert || isNew) return null;
  return (
    <View style={style}>
      <SafetyAlertBanner alert={alert} />
    </View>
  );
}
