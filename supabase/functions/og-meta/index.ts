/*
 * Answers a request for a shared event link with a small HTML page whose meta tags describe the
 * event. The handler takes the id from the path, reads the event with the public key and derives
 * the title, the description and the picture from it. A failed or empty read leaves the event
 * undefined, and the page then shows general text and the site's logo instead of an error. Only
 * pages with an event that was found may be cached.
 */
import { envVar, jsonResponse, readWithPublicKey, serve } from '../_shared/platform.ts';

/** The fields of an event that a link preview shows. */
interface SharedEvent {
  title: string;
  event_date: string | null;
  event_time: string | null;
  venue_name: string | null;
  city: string | null;
  status: string;
  media: (string | { url?: string; type?: string })[] | null;
  cover_url: string | null;
  cover_image: string | null;
  image_url: string | null;
}
const EVENT_COLUMNS =
  'title,event_date,event_time,venue_name,city,status,media,cover_url,cover_image,image_url';

const MINUTE_S = 60;
const VIDEO_EXTENSION = /\.(mp4|mov|m4v|webm|avi)(?=$|[?#])/i;

/**
 * The id goes into the query as it is, so callers must pass only the characters that the handler's
 * pattern admits. An empty result yields undefined.
 */
async function readEvent(id: string): Promise<SharedEvent | undefined> {
  const [event] = await readWithPublicKey(`/rest/v1/events?select=${EVENT_COLUMNS}&id=eq.${id}`);
  return event;
}

/**
 * Noon in UTC, formatted in UTC, keeps the calendar day whatever the server's time zone:
 * 2025-01-01 stays 1 January.
 */
const formatDate = (date: string) =>
  new Date(`${date}T12:00:00Z`).toLocaleDateString('en-GB', {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    timeZone: 'UTC',
  });

/**
 * The set drops a repeated place: a venue and a city that are both "Soweto" appear once.
 */
const whenAndWhere = ({ status, event_date, event_time, venue_name, city }: SharedEvent) =>
  [
    status === 'cancelled' && 'Called off',
    event_date && formatDate(event_date),
    event_time,
    [...new Set([venue_name, city])].filter(Boolean).join(', '),
  ]
    .filter(Boolean)
    .join(' · ');

/** Returns the URL of a resized picture, because messengers ignore large ones. */
function previewPictureOf({ media, cover_url, cover_image, image_url }: SharedEvent) {
  const listed = (media ?? []).map((item) =>
    typeof item === 'string' ? item : item.type === 'video' ? null : item.url,
  );
  // Takes the first usable URL, with uploaded media before the cover fields. Media given as plain
  // strings carry no type, so the extension has to reveal a video.
  const picture = [...listed, cover_url, cover_image, image_url].find(
    (url) => url && /^https?:/.test(url) && !VIDEO_EXTENSION.test(url),
  );
  const proxy = envVar('IMAGE_PROXY_URL').replace(/\/+$/, '');
  if (!picture?.includes('/storage/v1/object/public/')) return picture;
  // Without a proxy, "a.full.jpg" becomes "a.card.jpg". A URL that ends in a query string stays
  // unchanged.
  if (!proxy) return picture.replace(/\.full(?=\.\w+$)/, '.card');
  const query = { url: picture.split('?')[0].replace(/^https?:\/\//, ''), w: '1200', h: '630' };
  return `${proxy}/?${new URLSearchParams({ ...query, fit: 'cover', q: '70', output: 'jpg' })}`;
}

const HTML_ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (character) => HTML_ENTITIES[character]);

/**
 * Renders the page with the preview tags. Omits "og:url": messengers would read the tags of that URL instead.
 */
function renderPage(event: SharedEvent | undefined, site: string, target: string) {
  const title = event?.title ?? 'Dav Orozo';
  const text = event ? whenAndWhere(event) : "What's on in South Africa, and the people to go with.";
  const picture = event && previewPictureOf(event);
  const tags = {
    'og:type': 'website',
    'og:site_name': 'Dav Orozo',
    'og:title': title,
    'og:description': text,
    'og:image': picture ?? `${site}/logo.png`,
    'twitter:card': picture ? 'summary_large_image' : 'summary',
  };
  const metas = Object.entries(tags).map(
    ([name, content]) => `<meta property="${name}" name="${name}" content="${escapeHtml(content)}">`,
  );
  return `<!DOCTYPE html>
<html lang="en-ZA">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title>
<meta name="description" content="${escapeHtml(text)}">
${metas.join('\n')}
<meta http-equiv="refresh" content="0; url=${escapeHtml(target)}">
</head>
<body><a href="${escapeHtml(target)}">${escapeHtml(title)}</a></body>
</html>`;
}

/**
 * Serves /og-meta/event/<id>: messengers read the preview tags, browsers are redirected to the event. Ignores
 * punctuation that was copied with the link.
 */
serve(async (request) => {
  const site = envVar('APP_WEB_URL').replace(/\/+$/, '');
  if (!site) return jsonResponse({ error: 'Previews are not set up' }, 503);
  // The lookahead rejects an id that is too long instead of cutting it: 65 word characters give no
  // match, while "/event/abc." gives "abc".
  const [, id] = /\/event\/([\w-]{1,64})(?![\w-])/.exec(new URL(request.url).pathname) ?? [];
  const event = id ? await readEvent(id).catch(() => undefined) : undefined;
  const target = id ? `${site}/?event=${id}` : `${site}/`;
  return new Response(renderPage(event, site, target), {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': event ? `public, max-age=${5 * MINUTE_S}` : 'no-store',
    },
  });
});
