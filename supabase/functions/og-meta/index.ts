import { askAsGuest, json, serve, setting } from '../_shared/platform.ts';

/** An event as far as a preview tells of it. */
interface Shared {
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
const COLUMNS = 'title,event_date,event_time,venue_name,city,status,media,cover_url,cover_image,image_url';

const MINUTES = 60;
const VIDEO = /\.(mp4|mov|m4v|webm|avi)(?=$|[?#])/i;

async function find(id: string): Promise<Shared | undefined> {
  const [event] = await askAsGuest(`/rest/v1/events?select=${COLUMNS}&id=eq.${id}`);
  return event;
}

const dayOf = (date: string) =>
  new Date(`${date}T12:00:00Z`).toLocaleDateString('en-GB', {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    timeZone: 'UTC',
  });

const whenAndWhere = ({ status, event_date, event_time, venue_name, city }: Shared) =>
  [
    status === 'cancelled' && 'Called off',
    event_date && dayOf(event_date),
    event_time,
    [...new Set([venue_name, city])].filter(Boolean).join(', '),
  ]
    .filter(Boolean)
    .join(' · ');

/** Messengers leave out pictures that are large: they get the size that they show. */
function pictureOf({ media, cover_url, cover_image, image_url }: Shared) {
  const listed = (media ?? []).map((one) =>
    typeof one === 'string' ? one : one.type === 'video' ? null : one.url,
  );
  const picture = [...listed, cover_url, cover_image, image_url].find(
    (url) => url && /^https?:/.test(url) && !VIDEO.test(url),
  );
  const proxy = setting('IMAGE_PROXY_URL').replace(/\/+$/, '');
  if (!picture?.includes('/storage/v1/object/public/')) return picture;
  if (!proxy) return picture.replace(/\.full(?=\.\w+$)/, '.card');
  const query = { url: picture.split('?')[0].replace(/^https?:\/\//, ''), w: '1200', h: '630' };
  return `${proxy}/?${new URLSearchParams({ ...query, fit: 'cover', q: '70', output: 'jpg' })}`;
}

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const plain = (text: string) => text.replace(/[&<>"]/g, (sign) => SIGNS[sign]);

/** Without "og:url": messengers would read the tags of that page instead. */
function page(event: Shared | undefined, site: string, target: string) {
  const title = event?.title ?? 'Dav Orozo';
  const text = event ? whenAndWhere(event) : "What's on in South Africa, and the people to go with.";
  const picture = event && pictureOf(event);
  const tags = {
    'og:type': 'website',
    'og:site_name': 'Dav Orozo',
    'og:title': title,
    'og:description': text,
    'og:image': picture ?? `${site}/logo.png`,
    'twitter:card': picture ? 'summary_large_image' : 'summary',
  };
  const metas = Object.entries(tags).map(
    ([name, content]) => `<meta property="${name}" name="${name}" content="${plain(content)}">`,
  );
  return `<!DOCTYPE html>
<html lang="en-ZA">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${plain(title)}</title>
<meta name="description" content="${plain(text)}">
${metas.join('\n')}
<meta http-equiv="refresh" content="0; url=${plain(target)}">
</head>
<body><a href="${plain(target)}">${plain(title)}</a></body>
</html>`;
}

/**
 * "…/og-meta/event/<id>": messengers read what an event is and show it; people are sent on to it, whatever fails here, also
 * with what ended the sentence that the link was copied with.
 */
serve(async (request) => {
  const site = setting('APP_WEB_URL').replace(/\/+$/, '');
  if (!site) return json({ error: 'Previews are not set up' }, 503);
  const [, id] = /\/event\/([\w-]{1,64})(?![\w-])/.exec(new URL(request.url).pathname) ?? [];
  const event = id ? await find(id).catch(() => undefined) : undefined;
  const target = id ? `${site}/?event=${id}` : `${site}/`;
  return new Response(page(event, site, target), {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': event ? `public, max-age=${5 * MINUTES}` : 'no-store',
    },
  });
});
