/*
 * Drives the host's management screens of an event through the rendered app and checks each press
 * on screen and in the database. A test inserts its event with `post`, builds a reader with
 * `app.row`, and hands it to `app.pressEach`, which compares the whole row before and after each
 * step. An empty change object therefore asserts that nothing in that row changed. Steps build on
 * the screen and rows left by the step before, so their order matters. Direct writes to the
 * backend stand for other people working at the same time.
 */
import { localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

/**
 * The subcategory becomes both the title and the single entry of `categories`. The end time is
 * earlier than the start, so the night runs past midnight and an act at 02:00 still belongs to it.
 * `more` is spread last, so it can add fields or replace these defaults.
 */
const post = (author_id: string, category: string, subcategory: string, more: object = {}) =>
  app.backend.insert('events', {
    author_id,
    title: `Night of ${subcategory}`,
    category,
    categories: [subcategory],
    event_date: localDay(),
    event_time: '20:00',
    end_time: '04:00',
    ...more,
  });

test('manages acts, stages and vendors of a festival', async () => {
  const [host] = await app.people('fields');
  const event = await post(host.id, 'music', 'festival_music');
  // Each list is folded into one string, so a single row shows the state of three tables.
  // `string_agg` over no rows gives null, `concat_ws` skips null columns, and a boolean prints as
  // t or f.
  const storedState = app.row(
    `select (select string_agg(concat_ws(' ', name, role, set_start), ', ' order by created_at) from event_lineup) as acts,
      (select string_agg(concat_ws(' ', name, capacity, color), ', ') from event_stages) as stages,
      (select string_agg(concat_ws(' ', name, category, is_confirmed), ', ') from event_vendors) as stalls`,
  );
  await app.open(host, `/event/${event}`);
  await tapThrough('⚙️ Manage');
  await expectVisible('No lineup yet');
  await tapThrough('Add');
  await app.pressEach(storedState, [['Save', {}, 'Enter a name']]);
  await write('Name *', 'Brenda');
  await write('Set Start', '22:00');
  // The last text makes `pressEach` first try the save while writes are refused, then repeat it
  // with a double tap. A second Brenda in `acts` would mean that the double tap was stored twice.
  await app.pressEach(storedState, [
    ['Save', { acts: 'Brenda Headliner 22:00' }, 'Added to lineup', 'This was removed, or you no longer run'],
  ]);
  await tapThrough('Add');
  await write('Name *', 'Oskido');
  await write('Set Start', '02:00');
  await app.pressEach(storedState, [
    ['DJ > Save', { acts: 'Brenda Headliner 22:00, Oskido DJ 02:00' }, 'Added to lineup'],
    ['Edit Brenda', {}],
  ]);
  await write('Name *', 'Brenda F');
  // Meanwhile a co-host changes the start of Brenda's set.
  await app.backend.sql(`update event_lineup set set_start = '23:00' where name = 'Brenda'`);
  // The form was opened while the start was still 22:00. Both changes must survive: the name comes
  // from the form and 23:00 from the co-host. Saving Oskido without an edit still confirms, but
  // must leave the row as it was.
  await app.pressEach(storedState, [
    ['Save', { acts: 'Brenda F Headliner 23:00, Oskido DJ 02:00' }, 'Updated'],
    ['Edit Oskido > Save', {}, 'Updated'],
    [
      'Remove Oskido > Remove',
      { acts: 'Brenda F Headliner 23:00' },
      undefined,
      'Could not remove it. Try again.',
    ],
    ['Now Playing', {}, '🎵 Set Now Playing'],
    ['Close', {}],
    ['Stages > Add Stage', {}],
  ]);
  await write('Stage Name *', 'Main');
  // The field accepts grouped digits and words: "1 000 people" is stored as the number 1000.
  await write('Capacity', '1 000 people');
  await app.pressEach(storedState, [
    ['Save', { stages: 'Main 1000 #00f2ff' }, 'Stage added'],
    ['Vendors > Add Vendor', {}, 'Visitors see this.'],
  ]);
  await write('Vendor Name *', 'Kota Corner');
  await write('Menu', 'Full house 45');
  // Tapping "Confirmed" stores f, so the form for a new vendor starts with it switched on. The
  // menu isn't part of `storedState`; a query of its own checks it further down.
  await app.pressEach(storedState, [['Confirmed > Save', { stalls: 'Kota Corner Food f' }, 'Vendor added']]);
  await tapThrough('Edit Kota Corner');
  // Each line is one dish that ends with its price. The first line changes a stored dish from 45
  // to 50, the second adds a new one.
  await write('Menu', 'Full house 50\nChips 25');
  // Meanwhile a co-host adds a dish.
  await app.backend.sql(
    `update event_vendors set menu_items = menu_items || '[{"id": "p", "name": "Pap", "price": 20}]'`,
  );
  // `with ordinality` numbers the dishes by their place in the JSON array, so the string shows the
  // stored order.
  const menu = app.row(
    `select string_agg(concat_ws(' ', dish ->> 'name', dish ->> 'price'), ', ' order by place) as menu
     from event_vendors, jsonb_array_elements(menu_items) with ordinality listed (dish, place)`,
  );
  // The save has to merge two edits of one list. Writing the form's two dishes over the column
  // would lose Pap, which was added after the form had opened.
  await app.pressEach(menu, [['Save', { menu: 'Full house 50, Chips 25, Pap 20' }, 'Updated']]);
  // Another team member adds a vendor at the same time.
  await app.backend.insert('event_vendors', { event_id: event, name: 'Chip Inn' });
  await expectVisible('Edit Chip Inn');
  // The preview shows vendors as visitors see them.
  await expectVisible('Vendors & Stalls');
  await expectVisible('PENDING');
  await app.pressEach(storedState, [['Kota Corner, Food', {}, 'Full house']]);
  await expectVisible('R 50');
});

test('shows acts to guests in playing order', async () => {
  const [host, guest] = await app.people('typist', 'guest');
  // The event also carries a schedule of its own, with Brenda at 21:00. Once the line-up has her
  // at 22:00, guests must see that time and no longer the 21:00 entry.
  const event = await post(host.id, 'nightlife', 'club', {
    schedule: JSON.stringify([{ time: '21:00', title: 'Brenda' }]),
  });
  await app.open(host, `/event/${event}`);
  await tapThrough('⚙️ Manage');
  for (const [name, start] of [
    ['Oskido', '02:00'],
    ['Brenda', '22:00'],
  ]) {
    await tapThrough('Add');
    await write('Name *', name);
    await write('Set Start', start);
    await tapThrough('Save');
    // Waiting for the saved act to appear keeps the next "Add" from being tapped while this save
    // is still running.
    await expectVisible(`Edit ${name}`);
  }
  await app.open(guest, `/event/${event}`);
  await expectVisible('Schedule');
  await expectVisible('22:00, Brenda');
  await expectVisible('02:00, Oskido');
  await expectHidden('21:00, Brenda');
  // The open page updates by itself.
  await app.backend.insert('event_lineup', { event_id: event, name: 'Zahara', set_start: '23:00' });
  await expectVisible('23:00, Zahara');
  await app.backend.insert('event_sessions', { event_id: event, title: 'Sound check', start_time: '20:30' });
  await expectVisible('20:30, Sound check');
  await app.backend.sql('delete from event_sessions');
  await expectHidden('20:30, Sound check');
});

test('starts a hackathon session and scores a team', async () => {
  const [host] = await app.people('night_shift');
  const event = await post(host.id, 'gaming', 'hackathon');
  const storedState = app.row(
    `select (select string_agg(concat_ws(' ', title, type, is_live), ', ') from event_sessions) as sessions,
      (select string_agg(name, ', ') from event_teams) as teams,
      (select string_agg(concat_ws(' ', participant_name, category, score, max_score, judge_name), ', ')
        from event_judge_scores) as scores`,
  );
  await app.open(host, `/event/${event}`);
  await expectVisible('Night of hackathon');
  await tapThrough('⚙️ Manage > Add Session');
  await write('Title *', 'Demos');
  // A new session is stored as not live (f). Going live needs the extra "Start" tap, and a refused
  // start must leave it at f.
  await app.pressEach(storedState, [
    ['Save', { sessions: 'Demos workshop f' }, 'Session added'],
    [
      'Set Demos live > Start',
      { sessions: 'Demos workshop t' },
      'Session is live!',
      'This was removed, or you no',
    ],
    ['Scores', {}, 'No teams to score yet'],
    ['Add', {}],
  ]);
  await write('Team Name *', 'Load Off');
  await app.pressEach(storedState, [
    ['Save', { teams: 'Load Off' }, 'Team added'],
    ['Submit Score > Load Off > Design', {}],
  ]);
  const submit = (changes: object, expectedText: string) =>
    app.pressEach(storedState, [['Submit Score', { ...changes }, expectedText]]);
  await submit({}, 'Fill in all required fields');
  // A decimal comma is read as a decimal point, so "10,5" fails for being above 10, not for being
  // unreadable. "7,5" below is stored as 7.5.
  await write('Score *', '10,5');
  await submit({}, 'Score must be 0–10');
  await write('Score *', '7,5');
  await submit({ scores: 'Load Off Design 7.5 10 night_shift' }, 'Score submitted');
  await expectVisible('by night_shift');
  await tapThrough('Edit Load Off');
  await write('Team Name *', 'Lights On');
  await app.pressEach(storedState, [['Save', { teams: 'Lights On' }, 'Updated']]);
  await expectHidden('Load Off');
  // Removing the team must take its scores along, so both lists go back to null.
  await app.pressEach(storedState, [
    [
      'Remove Lights On > Remove',
      { teams: null, scores: null },
      undefined,
      'Could not remove it. Try again.',
    ],
  ]);
  await expectHidden('by night_shift');
});
