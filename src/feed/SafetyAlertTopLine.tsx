import { SafetyAlertBanner } from '../shell/safety/SafetyAlertBanner';
import { useSafetyAlert } from '../shell/safety/safetyAlert';

/** The alert that was there when the app opened; a new one floats. */
export default function SafetyAlertTopLine() {
  const { alert, isNew } = useSafetyAlert();
  if (!alert || isNew) return null;
  return <SafetyAlertBanner alert={alert} />;
}
