/*
 * Covers an event's shared gallery, from picking a file to what somebody else sees. In the first
 * test a signed-in guest uploads while a signed-out visitor keeps the same event open, so the
 * visitor's counts show that changes arrive without a reload. It also breaks an upload halfway, to
 * prove that a retry continues where it stopped. The second test opens an empty gallery from a
 * card on a phone.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { daysAhead, journey, PHONE } from './journey';

const app = journey();

const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const photo = { name: 'night.png', mimeType: 'image/png', buffer: PIXEL };
/**
 * The extension is in capitals on purpose to the checks below: the stored address is expected to
 * end in ".mp4".
 */
const video = {
  name: 'Clip.MP4',
  mimeType: 'video/mp4',
  buffer: readFileSync(join(__dirname, '../supabase/seed/files/clips/house-dj-a.mp4')),
};

test('adds photos and videos after a retry, and shows them to others', async () => {
  const [host, kea] = await Promise.all(['host', 'kea'].map((name) => app.backend.person(name)));
  // The event brings one picture of its own, which the gallery shows marked "HOST" beside the
  // guests' photos.
  const event = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Flash',
    event_date: daysAhead(-1),
    media: JSON.stringify([{ url: app.picture, type: 'image' }]),
  });
  const readGallery = () =>
    app.backend.sql('select user_id, media_type, url from event_gallery order by created_at');
  const [page, visitor] = await Promise.all([
    app.open({ at: `/event/${event}`, as: kea }),
    app.open({ at: `/event/${event}` }),
  ]);
  // Collects the uploads so that they can be counted later. Reads from storage are left out, as
  // they use other methods than POST.
  const files: string[] = [];
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().includes('/storage/')) files.push(request.url());
  });

  // The gallery is empty, so the first tap adds a photo.
  const quiet = page.getByRole('button', { name: /^Gallery/ });
  // The wait has to start before the tap, because the file chooser may open at once.
  const choosing = page.waitForEvent('filechooser');
  await quiet.click();
  await (await choosing).setFiles(photo);
  await page.getByText('Photo added to gallery!').waitFor();
  // The button counts guests' photos and says 1, while the open gallery counts the event's picture
  // as well and says 2.
  await visitor.getByRole('button', { name: /^1 photo/ }).click();
  const visitorGallery = visitor.getByRole('dialog').last();
  await visitorGallery.getByText('2 items').waitFor();
  await visitorGallery.getByText('HOST', { exact: true }).waitFor();
  // Signed-out users don't see the names of photographers.
  await visitorGallery.getByRole('button', { name: /^Like the photo of (?!kea)/ }).click();
  await visitor.getByText('Sign in to like photos!').waitFor();

  // The file is uploaded, but its gallery entry is refused. A retry only adds the entry.
  await page.getByRole('button', { name: /^1 photo/ }).click();
  const sheet = page.getByRole('dialog').last();
  // Refuses just the POST that adds an entry. Other requests fall through, so the open gallery can
  // still load its list.
  await page.route(/rest.*event_gallery/, (route) =>
    route.request().method() === 'POST'
      ? route.fulfill({ status: 403, json: { code: '42501', message: 'permission denied' } })
      : route.fallback(),
  );
  const nextChooser = page.waitForEvent('filechooser');
  await sheet.getByRole('button', { name: '+ Add My Photo / Video' }).click();
  await (await nextChooser).setFiles(video);
  await page.getByText('Photo uploaded but gallery save failed. Contact your admin.').waitFor();
  // Lifted before "Try again", which would otherwise be refused again.
  await page.unroute(/rest.*event_gallery/);
  await sheet.getByRole('button', { name: 'Try again' }).click();
  await sheet.getByRole('button', { name: 'Play the video of kea' }).waitFor();
  await visitorGallery.getByText('3 items').waitFor();
  // The photo with its two smaller copies, and the video.
  expect(files).toHaveLength(4);
  // Two rows, oldest first: the refused attempt left none behind, and the retry added one.
  expect(await readGallery()).toEqual([
    {
      user_id: kea.id,
      media_type: 'image',
      url: expect.stringMatching(/\/gallery\.full\.png$/),
    },
    {
      user_id: kea.id,
      media_type: 'video',
      url: expect.stringMatching(/\/gallery\.mp4$/),
    },
  ]);

  await sheet.getByRole('button', { name: 'Like the photo of kea' }).first().click();
  await sheet.getByRole('button', { name: 'Unlike the photo of kea' }).getByText('1').waitFor();
  await sheet.getByRole('button', { name: 'More about the photo of kea' }).first().click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  // The menu item merely asks; this second "Delete" confirms. The last match is the button of the
  // question on top.
  await page.getByRole('button', { name: 'Delete' }).last().click();
  // The visitor's open gallery drops from 3 items to 2.
  await visitorGallery.getByText('2 items').waitFor();
});

test('opens the gallery from a card, with a hint while it is empty', async () => {
  const host = await app.backend.person('card_host');
  await app.backend.sql('delete from events'); // the previous test's events may still be running
  await app.backend.insert('events', {
    author_id: host.id,
    title: 'Soon',
    event_date: daysAhead(3),
  });
  // Nobody is signed in here, which is why the last step asks for a sign-in instead of opening a
  // file chooser.
  const page = await app.open({ device: PHONE });
  await page.getByRole('button', { name: 'View event gallery' }).click();
  const gallery = page.getByRole('region', { name: /Gallery/ });
  await gallery.getByText('Be the first to capture the vibe!').waitFor();
  await gallery.getByRole('button', { name: 'Add Voru' }).click();
  await page.getByRole('dialog').getByText('No community photos yet.').waitFor();
  await page.getByRole('button', { name: '+ Add My Photo / Video' }).click();
  await page.getByText('Sign in to add photos to the gallery!').waitFor();
});
