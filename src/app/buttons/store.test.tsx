/*
 * Tests the business area of the rendered app: building a store page, and running survey questions
 * that other users answer. `open` gives a person a business profile, signs them in and goes to
 * that area; `app.pressEach` then checks each tap against the stored rows. The survey test also
 * signs in guests on the same device, and uses a replaced `AppState` listener registry to imitate
 * the app returning to the foreground.
 */
import { act } from '@testing-library/react-native/pure';
import { AppState, type AppStateStatus, type NativeEventSubscription } from 'react-native';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

const listeners = new Set<(state: AppStateStatus) => void>();
// The replacement is installed while the file loads, before the first `open` starts the app.
// Listeners registered earlier would be missing from the set, and `resume` couldn't reach them.
jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
  listeners.add(listener);
  return { remove: () => void listeners.delete(listener) } as NativeEventSubscription;
});
const resume = () =>
  act(async () => {
    // The loop runs over a copy, because a listener may subscribe or unsubscribe while it is
    // called, and a set also visits entries added during iteration.
    for (const listener of [...listeners]) listener('active');
  });

const open = async (person: { id: string; token: string }) => {
  await app.backend.insert('business_profiles', { user_id: person.id, business_name: 'Nomsa’s Fire' });
  await app.open(person);
  await tapThrough('Rera Vode > Business');
};

test('builds, arranges and publishes a store page', async () => {
  const [me] = await app.people('nomsa');
  // Blocks are listed by position, so a move shows up as a changed order. For blocks with items,
  // the value of the first item is printed; parts that a block lacks are skipped.
  const storedState = app.row(
    `select b.store_slug as slug, b.store_theme as theme, (
       select string_agg(concat_ws(' ', p.block_type, p.config ->> 'headline', p.config -> 'items' -> 0 ->> 'value'), ', '
         order by p.position)
       from business_page_blocks p where p.business_id = b.id) as blocks
     from business_profiles b where b.user_id = $1`,
    me.id,
  );
  await open(me);
  await tapThrough('Storefront');
  await expectVisible('Your store is blank');
  await app.refused(async () => {
    await tapThrough('Add block > Hero Banner');
    await expectVisible('The block could not be added.');
  });
  await dismissToast();
  // Saving the text adds the block that couldn't be added before.
  await write('Headline *', 'Fire’s on');
  await app.pressEach(storedState, [
    ['SAVE', { blocks: 'hero Fire’s on' }, '', 'The block could not be saved.'],
    ['Add block > Stats Bar', { blocks: 'hero Fire’s on, stats' }],
  ]);
  await write('Label', 'Plates');
  await write('Value', '640');
  await app.pressEach(storedState, [
    // Saving includes a typed item that wasn't added with "ADD".
    ['SAVE', { blocks: 'hero Fire’s on, stats 640' }],
    ['Move Stats Bar up', { blocks: 'stats 640, hero Fire’s on' }, '', 'The new order could not be saved.'],
    ['Ember', { theme: 'ember' }, '', 'The colours could not be saved.'],
    ['Delete Hero Banner > Delete', { blocks: 'stats 640' }, '', 'The block could not be deleted.'],
    ['PUBLISH', {}, '⚠️ Please set a store URL slug first.'],
  ]);
  // The slug is trimmed and lower-cased, the apostrophe is dropped, and the double space becomes
  // one hyphen: "nomsas-fire".
  await write('Store URL', ' Nomsa’s  FIRE ');
  await app.pressEach(storedState, [
    ['PUBLISH', { slug: 'nomsas-fire' }, 'Saved. The public page', '⚠️ Could not publish store.'],
  ]);
  await tapThrough('Preview');
  await expectHidden('Edit Stats Bar');
  await tapThrough('Edit > Back');
});

test('creates, pauses, answers and skips a survey question', async () => {
  const [me, guest, shy] = await app.people('thabo', 'lerato', 'shy');
  const storedState = app.row(
    `select string_agg(concat_ws(' ', s.question, s.options, s.is_active), ', ') as asked,
      (select string_agg(concat_ws(' ', r.answer, r.skipped), ', ' order by r.answered_at) from survey_responses r) as answers
     from surveys s where s.author_id = $1`,
    me.id,
  );
  await open(me);
  await tapThrough('The Crowd > ASK > ASK THE COMMUNITY > GO LIVE');
  await expectVisible('⚠️ Ask a question first');
  await write('Question', 'Wors or lamb?');
  await write('Option 1', 'Wors');
  await write('Option 2', 'Lamb');
  // Tapping the question switches it between active (t) and paused (f). It has to end as active,
  // or the guest below would have nothing to answer.
  await app.pressEach(storedState, [
    ['GO LIVE', { asked: 'Wors or lamb? {Wors,Lamb} t' }, 'Question is live', '⚠️ Could not post'],
    [
      'Wors or lamb?',
      { asked: 'Wors or lamb? {Wors,Lamb} f' },
      '0 answers · 2 options · +5 XP',
      'The question could not be paused.',
    ],
    ['Wors or lamb?', { asked: 'Wors or lamb? {Wors,Lamb} t' }],
  ]);
  await tapThrough('Close > Back');

  await app.open(guest);
  await tapThrough('Explore');
  await app.pressEach(storedState, [
    ['Lamb', { answers: '{Lamb} f' }, 'Answered — +5 XP', 'Your answer was not sent.'],
  ]);
  // A device shows a new question after 20 hours, even without a restart.
  const { storage } = await import('../../core/store/storage');
  // Forgets when this device last showed a question, which replaces waiting out the 20 hours.
  const resetSurveyInterval = () => storage.remove('survey:lastShownAt');
  await expectHidden('Answered — +5 XP');
  // The stored answer is aged by a day as well, which is more than the 20 hours.
  await app.backend.sql(`update survey_responses set answered_at = answered_at - interval '1 day'`);
  await app.backend.insert('surveys', {
    author_id: me.id,
    question: 'Pap or rice?',
    options: ['Pap', 'Rice'],
  });
  await resetSurveyInterval();
  await resume();
  await tapThrough('Rice');
  await expectVisible('Answered');
  // With this question gone, the first one is left for the next guest. Its answer goes too: the
  // final state lists just the answer "Lamb" and the skip.
  await app.backend.sql(`delete from surveys where question = 'Pap or rice?'`);
  // The device remembers the last question across users, so the interval has to be reset again
  // before another person signs in.
  await resetSurveyInterval();
  await app.open(shy);
  await tapThrough('Explore');
  // A skip is stored as a response without options and with the skipped flag set: "{} t".
  await app.pressEach(storedState, [['Not now', { answers: '{Lamb} f, {} t' }]]);
  await expectHidden('Wors or lamb?');
});
