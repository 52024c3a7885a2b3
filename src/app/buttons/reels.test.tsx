/*
 * Plays reels in the rendered app as a viewer and as their owner, and checks what each tap stores.
 * `post` inserts a reel directly, `app.open` shows it by link, and `app.pressEach` walks through
 * the controls while comparing the database row or the playback preferences. The tests share one
 * backend, and the last one relies on a reel that the first one posted.
 */
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough, write } from './userActions';

/**
 * `renderApp` registers setup and cleanup hooks with Jest, so it has to run at the top level of
 * the file and not inside a test.
 */
const app = renderApp();

const post = (author: { id: string; file: (path: string) => string }, caption: string) =>
  app.backend.insert('reels', {
    user_id: author.id,
    caption,
    media_url: author.file('night.mp4'),
    media_type: 'video',
    min_age: 13,
  });

test('likes, saves, comments on and reports a reel', async () => {
  const [me, sipho] = await app.people('lebo', 'sipho');
  const reel = await post(sipho, 'Last song');
  // The like and comment counts are columns of the reel, while the other values come from tables
  // filtered by the viewer (`$2`). The states are compared as JSON text, so the casts to int keep
  // the counts comparable with plain numbers.
  const storedState = app.row(
    `select like_count as likes, comment_count as comments,
      (select count(*)::int from saved_reels where user_id = $2) as saved,
      (select count(*)::int from follows where follower_id = $2) as follows,
      (select count(*)::int from user_blocks where blocker_id = $2) as blocks,
      (select string_agg(reason, ', ') from reel_reports where reporter_id = $2) as told
     from reels where id = $1`,
    reel,
    me.id,
  );
  await app.open(me, `/reel/${reel}`);
  await expectVisible('Last song');
  // Steps with a refusal text are tapped twice once writes work again. On these toggles the second
  // tap must not undo the first: after the double tap on "Like" the count has to be 1, not 0.
  await app.pressEach(storedState, [
    ['Like', { likes: 1 }, 'Like, 1', 'Could not save your like'],
    ['Like', { likes: 0 }, 'Like, 0', 'Could not save your like'],
    ['Save', { saved: 1 }, 'Saved', 'Could not save this reel'],
    ['Save', { saved: 0 }, 'Save', 'Could not save this reel'],
    ['Follow sipho', { follows: 1 }, 'Following', 'Could not save follow'],
    ['Following, unfollow sipho', { follows: 0 }, 'Follow', 'Could not unfollow'],
    ['Comments', {}, 'Be the first to comment'],
  ]);
  await write('Add a comment', 'Sharp');
  // The second report replaces the first; otherwise `told` would read "spam, Safety concern".
  // Blocking comes last because it empties the viewer, which leaves no reel to act on.
  await app.pressEach(storedState, [
    ['Send', { comments: 1 }, 'Sharp', "Couldn't post your comment"],
    ['More about the comment of lebo > Delete > Delete', { comments: 0 }, 'Be the first', 'Could not delete'],
    ['Close', {}, 'Last song'],
    [
      'More > Report or block > Spam',
      { told: 'spam' },
      'Thanks. Report submitted.',
      'Could not submit report',
    ],
    ['More > Report or block > Safety concern', { told: 'Safety concern' }, 'Thanks. Report submitted.'],
    ['More > Report or block > Block @sipho', { blocks: 1 }, 'Your stage is empty', 'Could not block'],
  ]);
});

test('reports that a liked reel was deleted', async () => {
  const [me, sipho] = await app.people('late_fan', 'regretful');
  const reel = await post(sipho, 'Too much');
  await app.open(me, `/reel/${reel}`);
  await expectVisible('Too much');
  // The reel is deleted while the viewer still shows it, so the tap on "Like" is what finds out.
  await app.backend.sql('update reels set is_deleted = true where id = $1', [reel]);
  await tapThrough('Like');
  await expectVisible('This reel is no longer there.');
});

test("hides a minor's event reel from strangers", async () => {
  const [me, young] = await app.people('passer_by', 'young_dancer');
  // Subtracting an integer from a date counts days: 5800 days are a little under 16 years, so the
  // author stays a minor whenever the test runs.
  await app.backend.sql(`update profiles set birth_date = current_date - 5800 where id = $1`, [young.id]);
  const event_id = await app.backend.insert('events', { author_id: young.id, title: 'Battle' });
  const reel = await post(young, 'My round');
  await app.backend.sql('update reels set event_id = $2 where id = $1', [reel, event_id]);
  await app.open(me, `/reel/${reel}`);
  await expectVisible('This reel is gone, or not shared with you.');
});

test("edits, plays and deletes the user's own reel", async () => {
  const [me] = await app.people('zola');
  const reel = await post(me, 'Mine');
  const storedState = app.row('select caption, is_deleted as deleted from reels where id = $1', reel);
  await app.open(me, `/reel/${reel}`);
  await tapThrough('Manage > Edit Caption');
  // The spaces around the caption must be trimmed before it is stored.
  await write('Caption', '  Mine #tonight ');
  await app.pressEach(storedState, [
    ['Save Caption', { caption: 'Mine #tonight' }, '#tonight', 'Could not save your caption'],
  ]);

  const { ReelsPreferences } = await import('../../data/reels/reelsPreferences');
  await tapThrough('Manage > Playback controls');
  // Preferences are read from the app's memory, not from the database. The spread takes a
  // snapshot, so a later change to the returned object can't alter the state that the next step is
  // compared with. "ZOOM" sets two values at once, and each "Zoom out" takes off 0.2: 1.4, 1.2, 1.
  await app.pressEach(
    async () => ({ ...ReelsPreferences.getPreferences() }),
    [
      ['2x', { speed: 2 }],
      ['ZOOM', { aspectRatio: 'zoom', zoomLevel: 1.4 }, 'Zoom Level: 1.4x'],
      ['Zoom out', { zoomLevel: 1.2 }],
      ['Zoom out', { zoomLevel: 1 }],
      ['Vintage', { visualFilter: 'sepia' }],
      ['Auto-Advance to Next Reel', { autoAdvance: true }],
      ['LARGE', { captionScale: 'large' }],
      ['Immersive Clean Screen Mode', { cleanView: true }],
      ['Apply Settings', {}],
    ],
  );
  await expectHidden('Like');
  // Clean view is switched off again because the next steps need the "Manage" button.
  await tapThrough('Playback controls > Immersive Clean Screen Mode > Apply Settings');
  // A reel that can't be deleted returns to its position, but the viewer already shows the next one.
  await app.refused(async () => {
    await tapThrough('Manage > Delete Reel > Delete');
    await expectVisible('This reel could not be deleted');
  });
  await app.open(me, `/reel/${reel}`);
  await expectVisible('Mine');
  // "Last song" is the reel from the first test. It is the next one the viewer can show after this
  // deletion.
  await app.pressEach(storedState, [['Manage > Delete Reel > Delete', { deleted: true }, 'Last song']]);
  await expectHidden('Mine');
});
