import { addDays, localDay } from '../../core/time/time';
import { drawnApp } from './drawnApp';
import { press, see, write } from './hand';

const app = drawnApp();

test('a question about the programme: asked, voted on, taken back', async () => {
  const [me, other] = await app.people('lebo', 'kagiso');
  const event_id = await app.backend.insert('events', {
    author_id: other.id,
    title: 'Kwela night',
    event_date: addDays(localDay(), 1),
    schedule: JSON.stringify([
      { time: '20:00', title: 'Doors' },
      { time: '22:30', title: 'Amber Room', performer: 'Amber' },
    ]),
  });
  const stored = app.row(
    `select (select schedule_slot ->> 'title' from event_polls) as slot,
      (select sum(jsonb_array_length(v.value))::int from event_polls p, jsonb_each(p.votes) v) as votes,
      (select v.key from event_polls p, jsonb_each(p.votes) v where v.value <> '[]') as choice`,
  );
  await app.open(me, `/event/${event_id}`);
  await press('22:30, Amber Room > Add poll for this slot');
  await see('for 22:30 — Amber Room');
  await app.pressEach(stored, [['LAUNCH POLL 🗳️', {}, 'Add a question first.']]);
  await write('Your question *', 'Which one first?');
  await app.pressEach(stored, [['LAUNCH POLL 🗳️', {}, 'Need at least 2 options.']]);
  await write('Option 1', 'Velvet');
  await write('Option 2', 'Paraffin');
  await app.pressEach(stored, [
    ['LAUNCH POLL 🗳️', { slot: 'Amber Room' }, 'Poll created!', 'Could not create poll — try again.'],
    ['Velvet, 0%', { votes: 1, choice: 'Velvet' }, 'Velvet, 100%', 'Vote failed — try again'],
    ['Paraffin, 0%', { votes: 1, choice: 'Paraffin' }, 'Paraffin, 100%', 'Vote failed — try again'],
    ['Paraffin, 100%', { votes: 0, choice: null }, 'Paraffin, 0%', 'Vote failed — try again'],
  ]);
});
