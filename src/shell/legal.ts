import { APP_WEB_URL } from '../core/settings/settings';
import { tell } from '../core/tell';
import { openAddress } from '../core/text/openAddress';

/** Where people report content and ask about their data, also without an account. `metro.config.js` sets it. */
export const CONTACT_EMAIL = (process.env.EXPO_PUBLIC_CONTACT_EMAIL ?? '').trim();

export const openLegalPage = (page: 'privacy' | 'terms') =>
  openAddress(`${APP_WEB_URL}/${page}.html`).catch(() => tell('Could not open link.', 'error'));

export const writeToUs = () =>
  openAddress(`mailto:${CONTACT_EMAIL}`).catch(() => tell(`Our address is ${CONTACT_EMAIL}.`));
