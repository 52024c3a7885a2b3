import { addMatchWithTwoUsers, testBackend } from '../../core/backend/testing';
import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

beforeAll(async () => {
  ({ me, other, event } = await addMatchWithTwoUsers(world.backend));
});
beforeEach(() => world.app.signIn(me));

test('shows a survey once and waits 20 hours after an answer', async () => {
  const { createSurvey, getNextSurvey, listMySurveys, setSurveyActive, submitSurveyResponse } = await import(
    './surveys'
  );
  const survey = {
    id: newId(),
    question: 'What must be on the fire?',
    answer_type: 'multi',
    options: ['Wors', 'Lamb'],
    reward_xp: 5,
    expires_at: null,
  };
  // Simulate a lost response: the second attempt must not create another survey.
  for (let attempt = 0; attempt < 2; attempt++) expect(await createSurvey(me.id, survey)).toBe(true);
  expect(await getNextSurvey({})).toBeNull();

  await world.app.signIn(other);
  expect(await getNextSurvey({})).toMatchObject({ id: survey.id, options: ['Wors', 'Lamb'] });
  expect(await submitSurveyResponse(survey.id, other.id, ['Lamb', 'Wors'])).toBe('stored');
  await world.backend.sql('delete from survey_responses');
  expect(await getNextSurvey({})).toBeNull();
  await storage.set('survey:lastShownAt', String(Date.now() - 20 * 3_600_000));
  expect(await getNextSurvey({})).toMatchObject({ id: survey.id });
  expect(await submitSurveyResponse(survey.id, other.id, ['Lamb', 'Wors'])).toBe('stored');

  await world.app.signIn(me);
  // A person with several answers counts once.
  expect(await listMySurveys()).toMatchObject([
    { answers: 1, results: [{ answer: 'Lamb', votes: 1 }, { votes: 1 }] },
  ]);
  expect(await setSurveyActive(survey.id, false)).toBe(true);
  await world.app.signIn(other);
  jest.spyOn(console, 'error').mockImplementation(() => {});
  expect(await submitSurveyResponse(survey.id, other.id, ['Wors'])).toBe('closed');
  expect(await submitSurveyResponse(newId(), other.id, ['Wors'])).toBe('closed');
  jest.restoreAllMocks();
});

test('detects the same links as the database', async () => {
  const { containsLink } = await import('./surveys');
  const texts = [
    'Who.knows?',
    'R50.Nice',
    'win at bit.ly/x',
    'HTTPS://x',
    'zuzez.co.za',
    'Come. All of you',
    't.me',
  ];
  const rows = await world.backend.sql(
    'select app.contains_link(text) as link from unnest($1::text[]) text',
    [texts],
  );
  expect(rows.map(({ link }) => link)).toEqual(texts.map(containsLink));
  expect(texts.filter(containsLink)).toHaveLength(4);
});

test('aggregates attendance by night without revealing guests', async () => {
  const { getOwnerAttendance } = await import('./attendance');
  const second = await world.backend.insert('events', {
    author_id: me.id,
    title: 'Second',
    category: 'music',
  });
  await world.backend.insert('events', { author_id: other.id, title: 'Elsewhere', category: 'music' });
  const third = await world.backend.person('third');
  // Upcoming events must not count as attended.
  const upcomingEvent = { author_id: me.id, title: 'Ahead', category: 'music', event_date: '2030-01-01' };
  const later = await world.backend.insert('events', upcomingEvent);
  await world.backend.insert('event_rsvps', { event_id: later, user_id: third.id, status: 'going' });
  // 2 a.m. on Saturday counts as Friday night.
  const visits = [
    [event, other, '2026-07-18T00:30:00Z'],
    [second, other, '2026-07-18T01:00:00Z'],
    [second, third, '2026-07-15T18:00:00Z'],
  ] as const;
  for (const [event_id, { id: user_id }, checked_in_at] of visits)
    await world.backend.insert('live_checkins', { event_id, user_id, checked_in_at, identity_mode: 'ghost' });
  await world.backend.insert('event_rsvps', { event_id: second, user_id: third.id, status: 'going' });
  expect(await getOwnerAttendance()).toEqual({
    totalCheckins: 3,
    totalAttendees: 2,
    totalGoing: 1,
    showUpRate: 300,
    repeatVisitors: 1,
    repeatRate: 50,
    busiestDay: 'Fri',
    perEvent: [
      expect.objectContaining({ id: second, title: 'Second', attendees: 2, going: 1 }),
      expect.objectContaining({ id: event, attendees: 1, going: 0 }),
    ],
  });
  await world.app.signIn(third);
  expect(await getOwnerAttendance()).toMatchObject({ totalCheckins: 0, busiestDay: null, perEvent: [] });
});
