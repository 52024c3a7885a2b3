import { isFreePrice } from '../money/currency';
import { APP_WEB_URL, PREVIEWS_URL } from '../settings/settings';
import { shortDate } from '../time/dates';
import { formatDay } from '../time/time';

interface SharedEvent {
  id?: string | null;
  title?: string | null;
  event_date?: string | null;
  event_time?: string | null;
  venue_name?: string | null;
  city?: string | null;
  /** The event's price, or a finished price label. */
  price?: unknown;
  status?: string | null;
  here_count?: number | null;
  touchdown_count?: number | null;
  going?: number | null;
}

interface ShareOptions {
  locale?: string;
  /** Base URL of link previews, if there are any. */
  ogMetaBase?: string;
}

export function eventShareUrl(
  id: string | null | undefined,
  { ogMetaBase = PREVIEWS_URL }: ShareOptions = {},
): string {
  if (!id) return APP_WEB_URL;
  const part = encodeURIComponent(id);
  return ogMetaBase
    ? `${ogMetaBase.replace(/\/$/, '')}/og-meta/event/${part}`
    : `${APP_WEB_URL}/?event=${part}`;
}

function dateLine({ event_date, event_time }: SharedEvent, locale?: string) {
  const date = locale
    ? formatDay(event_date ?? '', { weekday: 'short', day: 'numeric', month: 'short' }, locale)
    : shortDate(event_date, { weekday: true });
  return date && `📅 ${date}${event_time ? ` · ${event_time}` : ''}`;
}

function crowdLine({ here_count, touchdown_count, going }: SharedEvent) {
  const here = Number(here_count ?? touchdown_count ?? 0);
  const parts = [
    here > 0 && `🔥 ${here} already there`,
    Number(going) > 0 && `✅ ${Number(going)} locked in`,
  ];
  return parts.filter(Boolean).join('  ·  ');
}

/** Returns the message for sharing an event. */
export function buildShareText(event: SharedEvent = {}, options: ShareOptions = {}): string {
  const { title, status, venue_name, city, price } = event;
  const venue = venue_name || city;
  const lines = [
    `🎉 "${title || 'A Yolv'}" on Dav Orozo`,
    status === 'cancelled' && '🚫 Called off',
    dateLine(event, options.locale),
    venue && `📍 ${venue}`,
    isFreePrice(price) && '🆓 FREE entry',
    crowdLine(event),
  ];
  return `${lines.filter(Boolean).join('\n')}\n\nTap to see who's going 👉 ${eventShareUrl(event.id, options)}`;
}
