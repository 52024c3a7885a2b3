import { doubtText } from '../../core/geo';
import { MAPS_URL, MESSENGER_URL } from '../../core/settings/settings';
import { canOpenAddress, openAddress } from '../../core/text/openAddress';
import { inMessenger } from '../../device/messenger';
import { NetworkMonitor } from '../../device/network/networkMonitor';

interface Sender {
  fromName?: string | null;
  lat?: number | null;
  lon?: number | null;
  offKm?: number;
}

export function buildSosMessage({ fromName, lat, lon, offKm }: Sender = {}): string {
  const isPlaced = Number.isFinite(lat) && Number.isFinite(lon);
  const doubt = doubtText({ offKm });
  return [
    `🆘 ${fromName ? `${fromName} needs help` : 'I need help'}.`,
    isPlaced && `📍 My location: ${MAPS_URL}?q=${lat},${lon}${doubt && ` (${doubt})`}`,
    'Sent from Dav Orozo.',
  ]
    .filter(Boolean)
    .join('\n');
}

/** The digits alone, after a leading plus. */
export function normalizePhone(value: unknown): string {
  const typed = String(value ?? '').trim();
  return (typed.startsWith('+') ? '+' : '') + typed.replace(/\D/g, '');
}

/** As it is stored, so that it can be called from anywhere; null when no phone has such a number. */
export function storedPhone(typed: string): string | null {
  const digits = normalizePhone(typed.replace(/\(0\)/, ''));
  const phone = digits
    .replace(/^00/, '+')
    .replace(/^0/, '+27')
    .replace(/^27(?=\d{9}$)/, '+27');
  const isPossible = phone.startsWith('+27') ? /^\+27[1-9]\d{8}$/ : /^\+[1-9]\d{7,14}$/;
  return isPossible.test(phone) ? phone : null;
}

/** iPhones read the text behind "&", Androids behind "?": both find it this way. */
export function smsLink(phone: unknown, body = ''): string | null {
  const number = normalizePhone(phone);
  return number ? `sms:${number}?&body=${encodeURIComponent(body)}` : null;
}

/** Null without a messenger. */
export function whatsappLink(phone: unknown, body = '', messenger = MESSENGER_URL): string | null {
  const number = normalizePhone(phone).replace('+', '');
  return number && messenger ? `${messenger}/${number}?text=${encodeURIComponent(body)}` : null;
}

/** Where an SOS stands, ready to send. */
export type SosWay = 'chat' | 'text';

/**
 * Opens the message, ready to send, without a question; null where none could be opened. Without a messenger or data it is a
 * text message.
 */
export async function openSos(phone: string, body: string, only?: SosWay): Promise<SosWay | null> {
  const { isConnected, isInternetReachable } = await NetworkMonitor.getState();
  const hasData = isConnected !== false && isInternetReachable !== false;
  const chat = hasData && only !== 'text' && whatsappLink(phone, body);
  const ways = [
    ['chat', chat && inMessenger(chat)],
    ['text', smsLink(phone, body)],
  ] as const;
  for (const [way, link] of ways) {
    if (!link) continue;
    try {
      await openAddress(link);
      return way;
    } catch {}
  }
  return null;
}

/** False where nothing can call. An iPhone asks first, and raises as well for whoever thinks better of it. */
export const callPhone = (phone: string) =>
  openAddress(`tel:${phone}`).then(
    () => true,
    () => canOpenAddress(`tel:${phone}`).catch(() => false),
  );
