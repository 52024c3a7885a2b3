import { accuracyText } from '../../core/geo';
import { MAPS_URL, MESSENGER_URL } from '../../core/settings/settings';
import { canOpenUrl, openUrl } from '../../core/text/openUrl';
import { messengerAppUrl } from '../../device/messenger';
import { NetworkMonitor } from '../../device/network/networkMonitor';

interface SosSender {
  fromName?: string | null;
  lat?: number | null;
  lon?: number | null;
  offKm?: number;
}

export function buildSosMessage({ fromName, lat, lon, offKm }: SosSender = {}): string {
  const isGeolocated = Number.isFinite(lat) && Number.isFinite(lon);
  const accuracy = accuracyText({ offKm });
  return [
    `🆘 ${fromName ? `${fromName} needs help` : 'I need help'}.`,
    isGeolocated && `📍 My location: ${MAPS_URL}?q=${lat},${lon}${accuracy && ` (${accuracy})`}`,
    'Sent from Dav Orozo.',
  ]
    .filter(Boolean)
    .join('\n');
}

/** Returns the digits with an optional leading plus. */
export function normalizePhone(value: unknown): string {
  const text = String(value ?? '').trim();
  return (text.startsWith('+') ? '+' : '') + text.replace(/\D/g, '');
}

/** Returns the number in international format; null if it is invalid. */
export function toStoredPhone(text: string): string | null {
  const digits = normalizePhone(text.replace(/\(0\)/, ''));
  const phone = digits
    .replace(/^00/, '+')
    .replace(/^0/, '+27')
    .replace(/^27(?=\d{9}$)/, '+27');
  const phonePattern = phone.startsWith('+27') ? /^\+27[1-9]\d{8}$/ : /^\+[1-9]\d{7,14}$/;
  return phonePattern.test(phone) ? phone : null;
}

/** iOS reads the body after "&", Android after "?"; this format works on both. */
export function smsLink(phone: unknown, body = ''): string | null {
  const number = normalizePhone(phone);
  return number ? `sms:${number}?&body=${encodeURIComponent(body)}` : null;
}

/** Returns a link that opens the messenger; null if none is configured. */
export function whatsappLink(phone: unknown, body = '', messenger = MESSENGER_URL): string | null {
  const number = normalizePhone(phone).replace('+', '');
  return number && messenger ? `${messenger}/${number}?text=${encodeURIComponent(body)}` : null;
}

/** App in which the SOS message was opened. */
export type SosChannel = 'chat' | 'text';

/**
 * Opens the SOS message in the messenger; as a text message if that fails or there is no data connection.
 * Returns null if no app could be opened.
 */
export async function openSosMessage(
  phone: string,
  body: string,
  only?: SosChannel,
): Promise<SosChannel | null> {
  const { isConnected, isInternetReachable } = await NetworkMonitor.getState();
  const hasData = isConnected !== false && isInternetReachable !== false;
  const chat = hasData && only !== 'text' && whatsappLink(phone, body);
  const channels = [
    ['chat', chat && messengerAppUrl(chat)],
    ['text', smsLink(phone, body)],
  ] as const;
  for (const [channel, link] of channels) {
    if (!link) continue;
    try {
      await openUrl(link);
      return channel;
    } catch {}
  }
  return null;
}

/**
 * Returns false if the device can't call. iOS asks for confirmation and also rejects when the user cancels.
 */
export const callPhone = (phone: string) =>
  openUrl(`tel:${phone}`).then(
    () => true,
    () => canOpenUrl(`tel:${phone}`).catch(() => false),
  );
