import { useStrips } from './feedContext';
import { SafetyAlertBanner } from './SafetyAlertBanner';

/** The alert that was there when the feed opened. */
export default function SafetyLine() {
  const { alert, dismiss } = useStrips().safety;
  return alert && <SafetyAlertBanner alert={alert} onClose={dismiss} />;
}
