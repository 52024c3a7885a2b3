import { APP_WEB_URL } from '../core/settings/settings';
import { openUrl } from '../core/text/openUrl';
import { showToast } from '../core/toast';

/** Address for reports and data requests, also from people without an account. `metro.config.js` sets it. */
export const CONTACT_EMAIL = (process.env.EXPO_PUBLIC_CONTACT_EMAIL ?? '').trim();

export const openLegalPage = (page: 'privacy' | 'terms') =>
  openUrl(`${APP_WEB_URL}/${page}.html`).catch(() => showToast('Could not open link.', 'error'));

export const openContactEmail = () =>
  openUrl(`mailto:${CONTACT_EMAIL}`).catch(() => showToast(`Our address is ${CONTACT_EMAIL}.`));
