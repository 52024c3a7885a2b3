import { SafetyAlertBanner } from '../shell/safety/SafetyAlertBanner';
import { useSafetyAlert } from '../shell/safety/safetyAlert';

/** Shows a safety alert that existed when the app was opened. New alerts are shown as an overlay. */
export default function SafetyAlertTopLine() {
  const { alert, isNew } = useSafetyAlert();
  if (!alert || isNew) return null;
  return <SafetyAlertBanner alert={alert} />;
}
