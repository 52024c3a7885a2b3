import { confirmAction } from '../../core/confirm';
import { isAutomated } from '../../core/settings/isAutomated';
import { PLATFORM } from '../../core/settings/platform';
import { storage } from '../../core/store/storage';
import { LOCATION_CONSENT_KEY } from './locationConsentKey';

/**
 * Explains once per device why the app needs the location, before the system prompt. Returns false if the
 * user declines.
 * iOS: the system prompt contains the explanation (`app.config.js`).
 */
export async function confirmLocationUse() {
  if (PLATFORM === 'ios' || isAutomated()) return true;
  const savedResponse = await storage.get(LOCATION_CONSENT_KEY);
  if (savedResponse) return savedResponse === 'yes';
  const isAccepted = await confirmAction({
    title: 'Use your location?',
    message:
      "Shows what's on near you. People near you see roughly how far away you are; you can turn that off.",
    action: 'Continue',
  });
  void storage.set(LOCATION_CONSENT_KEY, isAccepted ? 'yes' : 'no');
  return isAccepted;
}
