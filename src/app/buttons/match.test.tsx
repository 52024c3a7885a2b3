/*
 * Plays through a sports event from both sides: a coach manages teams, fixtures, scores and
 * commentary, and a fan predicts the winner. The taps go through the real screens, and the stored
 * rows are read back after the steps. The fixture of the first test is removed at its end, and its
 * page is closed, so that the second test finds only its own match.
 */
import { screen } from '@testing-library/react-native/pure';
import { runningEventTimes } from '../../core/time/testing';
import { renderApp } from './renderApp';
import { expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

/**
 * Creates an event that is running now, with the sport as its only entry in `categories`.
 */
const post = (author_id: string, sport: string) =>
  app.backend.insert('events', {
    author_id,
    title: `Day of ${sport}`,
    category: 'sport',
    categories: [sport],
    ...runningEventTimes(),
  });

test('manages teams, fixtures, scores and commentary', async () => {
  const [coach] = await app.people('coach');
  const event = await post(coach.id, 'football');
  // The subqueries have no filter and read whole tables, so rows of other events would show up
  // here. `nullif` turns an empty short name into null, which `concat_ws` skips: "Kites" has no
  // trailing space. A match without scores and result reads just "scheduled", and an empty table
  // gives null.
  const storedState = app.row(
    `select (select string_agg(concat_ws(' ', name, nullif(short_name, '')), ', ' order by position) from sport_teams) as teams,
      (select string_agg(concat_ws(' ', home_score, away_score, status, result), ', ') from sport_matches) as matches,
      (select string_agg(concat_ws(' ', minute, text), ', ') from sport_live_commentary) as told`,
  );
  await app.open(coach, `/event/${event}`);
  await tapThrough('⚙️ Manage');
  await expectVisible('No teams yet — add your first');
  await tapThrough('Add');
  await app.pressEach(storedState, [['Save Team', {}, 'Enter a team name']]);
  await write('Team Name *', 'Comets');
  await write('Short Name', 'COM');
  await app.pressEach(storedState, [
    ['Save Team', { teams: 'Comets COM' }, 'Team added', 'This was removed, or you no'],
  ]);
  await tapThrough('Fixtures > Add Fixture');
  // Only Comets exists so far, so a fixture can't have two teams. With Kites added, the same
  // button works without choosing the teams by hand.
  await app.pressEach(storedState, [['Create Fixture', {}, 'Select both teams']]);
  await tapThrough('Close > Teams > Add');
  await write('Team Name *', 'Kites');
  await app.pressEach(storedState, [['Save Team', { teams: 'Comets COM, Kites' }, 'Team added']]);
  await tapThrough('Fixtures > Add Fixture');
  // Saving a scheduled match untouched starts it at 0 : 0. Full time adds the result, and going
  // back to Live removes it. At half time a lower score counts as a correction and keeps the
  // status, as in 1 : 1 to 1 : 0. Adding and taking back a goal before saving keeps it too, since
  // only the saved totals matter. A higher score, 0 : 0 to 0 : 1, sets the match to live again.
  // Scheduled clears both scores.
  await app.pressEach(storedState, [
    ['Create Fixture', { matches: 'scheduled' }, 'Fixture created', 'This was removed, or you no'],
    ['Comets – : – Kites', {}, 'Update Score'],
    ['Save Score', { matches: '0 0 live' }, 'Score updated', 'This was removed, or you no'],
    [
      'Comets 0 : 0 Kites > One more for Comets > Full time > Save Score',
      { matches: '1 0 completed home_win' },
    ],
    ['Comets 1 : 0 Kites > Live > One more for Kites > Save Score', { matches: '1 1 live' }],
    ['Comets 1 : 1 Kites > Half time > Save Score', { matches: '1 1 half_time' }],
    ['Comets 1 : 1 Kites > One less for Kites > Save Score', { matches: '1 0 half_time' }],
    // Change a score by mistake and correct it before saving.
    [
      'Comets 1 : 0 Kites > One more for Kites > One less for Kites > One less for Comets > Save Score',
      { matches: '0 0 half_time' },
    ],
    ['Comets 0 : 0 Kites > One more for Kites > Save Score', { matches: '0 1 live' }],
    ['Comets 0 : 1 Kites > Scheduled > Save Score', { matches: 'scheduled' }],
    ['Table > Recalc', {}, 'Table recalculated'],
    ['Live', {}, 'No commentary yet'],
  ]);
  // Stoppage time is accepted, but only the 45 before the plus sign is stored and shown.
  await write('Minute', '45+2');
  await write('Commentary', 'Off the bar!');
  await app.pressEach(storedState, [['Post commentary', { told: '45 Off the bar!' }]]);
  await expectVisible("45'");
  await expectVisible('Only your team reads this. Followers are notified of results.');
  // Cricket scores such as 187 are typed, not tapped.
  await tapThrough('Fixtures > Comets – : – Kites > 0, type the score of Comets');
  // The fraction is cut off and not rounded, since rounding would give 188.
  await write('Score of Comets', '187.5');
  await app.pressEach(storedState, [
    ['Save Score', { matches: '187 0 live' }],
    ['Comets 187 : 0 Kites > 187, type the score of Comets', {}],
  ]);
  // Another scorer changes the result while this one corrects it.
  await write('Score of Comets', '1');
  await app.backend.sql('update sport_matches set home_score = 191, away_score = 2');
  // Waiting for the other team's new score proves that the update has arrived. Without it, the
  // next line could pass before anything had changed.
  await expectVisible('2');
  // The field being edited keeps its text, while the untouched score of Kites follows the other
  // scorer.
  expect(screen.getByLabelText('Score of Comets').props.value).toBe('1');
  await write('Score of Comets', '192');
  // The keyboard stays open when the score is changed with a button.
  await tapThrough('One more for Comets > 193, type the score of Comets');
  // 192 was typed and the button added one, so 193 is saved together with the 2 from the other
  // scorer. Removing the fixture also removes its commentary, which is why `told` becomes null.
  await app.pressEach(storedState, [
    ['Save Score', { matches: '193 2 live' }],
    ['Comets 193 : 2 Kites', {}, 'Update Score'],
    [
      'Remove Fixture > Remove',
      { matches: null, told: null },
      'Fixture removed',
      'This was removed, or you no',
    ],
  ]);
  await expectVisible('No fixtures yet');
  // This page contains "Who will win?" too, which the next test looks for.
  await tapThrough('Close event details');
});

test('accepts predictions until the match is over', async () => {
  const [coach, fan] = await app.people('host', 'fan');
  const event = await post(coach.id, 'netball');
  const [home_team_id, away_team_id] = [
    await app.backend.insert('sport_teams', { event_id: event, name: 'Dolphins', position: 1 }),
    await app.backend.insert('sport_teams', { event_id: event, name: 'Queens', position: 2 }),
  ];
  const match = await app.backend.insert('sport_matches', { event_id: event, home_team_id, away_team_id });
  // The dollar signs quote the separator in Postgres, which avoids escaping quotes inside this
  // string.
  const storedState = app.row(
    'select (select string_agg(predicted_label, $$, $$) from match_predictions) as calls',
  );
  await app.open(fan, `/event/${event}`);
  await expectVisible('Who will win?');
  // A second choice replaces the first, so `calls` holds "Draw" alone. With one prediction in
  // total, its share is 100%.
  await app.pressEach(storedState, [
    ['Queens', { calls: 'Queens' }, 'Tap another to change your call', 'Could not save prediction'],
    ['Draw', { calls: 'Draw' }, 'Draw, 100%'],
  ]);
  await app.backend.sql(`update sport_matches set status = 'completed' where id = $1`, [match]);
  // The coach made no prediction and still sees the shares once the match is completed.
  await app.open(coach, `/event/${event}`);
  await expectVisible('Draw, 100%');
});
