import { addDays, localDay } from '../../core/time/time';
import { drawnApp } from './drawnApp';
import { missing, press, see, write } from './hand';

const app = drawnApp();

test('a comedian is tagged and scored, claims the card and is rated; words about them can go', async () => {
  const [host, tumi, fan] = await app.people('late_jokes', 'tumi', 'fan');
  const event = await app.backend.insert('events', {
    author_id: host.id,
    title: 'The Late Jokes',
    category: 'art',
    categories: ['comedy'],
    event_date: localDay(),
    event_time: '00:00',
  });
  const stored = app.row(
    `select (select string_agg(concat_ws(' ', guest_name, role, rating, placement, award), ', ') from event_guests) as guests,
      (select concat_ws(' ', full_name, category, headline, nationality, user_id = $1) from players) as card,
      (select string_agg(concat_ws(' ', rating, note), ', ') from player_match_ratings) as ratings,
      (select count(*)::int from player_followers) as fans`,
    tumi.id,
  );
  await app.open(host, `/event/${event}`);
  await press('Manage, Guests & Lineup');
  await see('No guests yet');
  await write('Search a player, or type a new name…', 'Tumi M');
  await app.pressEach(stored, [
    [
      'Create “Tumi M”',
      { guests: 'Tumi M performer', card: 'Tumi M comedy' },
      'Added Tumi M',
      'Could not add guest',
    ],
    ['Score Tumi M', {}, 'RATING /10'],
  ]);
  await write('RATING /10', '11');
  await app.pressEach(stored, [['Save', {}, 'Rating must be 0–10']]);
  await write('RATING /10', '7,5');
  await write('AWARD', 'Best Set');
  await app.pressEach(stored, [
    ['Save', { guests: 'Tumi M performer 7.5 Best Set' }, 'Saved', 'Could not save'],
  ]);
  // Another phone of the host's says more meanwhile.
  await app.backend.sql('update event_guests set rating = 8');
  await app.pressEach(stored, [['Score Tumi M', {}, 'RATING /10']]);
  await write('AWARD', 'Best Newcomer');
  await app.pressEach(stored, [
    ['Save', { guests: 'Tumi M performer 8 Best Newcomer' }, 'Performer · Best Newcomer · ★ 8.0'],
    ['Close > Close event details', {}],
  ]);

  await app.open(tumi, `/event/${event}`);
  await app.pressEach(stored, [
    ['Tumi M', {}, 'Comedian'],
    [
      'This is me > Claim this card',
      { card: 'Tumi M comedy t' },
      'Player profile claimed',
      'Could not claim this profile',
    ],
    ['Edit', {}, 'Edit Profile'],
  ]);
  await missing('Follow Player');
  await write('HEADLINE', 'Laughs last');
  await write('DATE OF BIRTH', '1999-02-30');
  await app.pressEach(stored, [['Save', {}, 'Date of birth must be YYYY-MM-DD']]);
  await write('DATE OF BIRTH', '1999-02-28');
  // Another phone of theirs says more meanwhile.
  await app.backend.sql(`update players set nationality = 'ZA'`);
  await app.pressEach(stored, [
    ['Save', { card: 'Tumi M comedy Laughs last ZA t' }, 'Profile saved', 'Could not save'],
    ['Close > Close event details', {}],
  ]);

  await app.open(fan, `/event/${event}`);
  await app.pressEach(stored, [
    ['Tumi M', {}, 'Comedian'],
    ['Follow Player', { fans: 1 }, 'Following', 'That did not work'],
    ['Rate > Submit rating', {}, 'Rating must be 0–10'],
  ]);
  await write('Rating, 0 to 10', '7,5');
  await write('Note', 'My stomach hurts');
  await app.pressEach(stored, [
    ['Submit rating', { ratings: '7.5 My stomach hurts' }, 'Rating saved', 'Could not save rating'],
    ['Close > Close event details', {}],
  ]);

  await app.open(tumi, `/event/${event}`);
  await press('Tumi M');
  await see('My stomach hurts');
  await app.pressEach(stored, [
    ['Remove the note of @fan', { ratings: '7.5' }, undefined, 'The note is still there'],
  ]);
  await missing('My stomach hurts');
  await press('Close > Close event details');
  await app.open(fan, `/event/${event}`);
  await press('Tumi M > Rate');
  await see('Your note was taken off this card. The rating counts.');

  const player_id = await app.backend.insert('players', { full_name: 'Lele', category: 'comedy' });
  await app.backend.insert('event_guests', {
    event_id: event,
    player_id,
    guest_name: 'Lele',
    role: 'performer',
  });
  await press('Close > Close event details');
  await app.open(tumi, `/event/${event}`);
  await press('Lele > This is me');
  await see('You have a card already');
});

test('a claimed card is tagged with its owner’s account only if the host says so', async () => {
  const [host, stranger] = await app.people('picks_acts', 'claims_cards');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Real Night',
    event_date: localDay(),
  });
  await app.backend.insert('players', { full_name: 'DJ Real', user_id: stranger.id });
  const stored = app.row(
    `select (select string_agg(concat_ws(' ', g.role, p.username), ', ' order by g.created_at)
       from event_guests g left join profiles p on p.id = g.user_id where g.event_id = $1) as guests`,
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  await press('Manage, Guests & Lineup');
  await write('Search a player, or type a new name…', 'DJ Real');
  await press('DJ Real');
  await see('The card “DJ Real” belongs to @claims_cards');
  await app.pressEach(stored, [['Tag only the name', { guests: 'performer' }, 'Added DJ Real']]);
  await write('Search a player, or type a new name…', 'DJ Real');
  await app.pressEach(stored, [
    ['Host', {}],
    ['DJ Real > Yes, tag @claims_cards', { guests: 'performer, host claims_cards' }, 'Added DJ Real'],
  ]);
});

test('whoever is on a line-up takes their name off it there, unless they host the event themselves', async () => {
  const [host, dj] = await app.people('spins', 'guest_dj');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Back to back',
    event_date: localDay(),
  });
  for (const { id: user_id, username: guest_name } of [host, dj])
    await app.backend.insert('event_guests', { event_id, user_id, guest_name, role: 'dj' });
  const stored = app.row(
    `select (select string_agg(guest_name, ', ') from event_guests where event_id = $1) as guests`,
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  await see('Hype spins');
  await missing('Take me off');
  await app.open(dj, `/event/${event_id}`);
  await app.pressEach(stored, [['Take me off > Take me off', { guests: 'spins' }]]);
  await missing('Hype guest_dj');
});

test('a coach reads why a player has no award yet, and gives it to the name alone', async () => {
  const [coach, player] = await app.people('coach', 'winger');
  await app.backend.sql('update profiles set birth_date = $1 where id = $2', ['2012-03-03', player.id]);
  const event = await app.backend.insert('events', {
    author_id: coach.id,
    title: 'Under 15',
    category: 'sport',
    categories: ['football'],
    event_date: localDay(),
  });
  const stored = app.row(
    `select (select string_agg(concat_ws(' ', recipient_name, recipient_user_id), ', ') from event_awards where event_id = $1) as awards`,
    event,
  );
  await app.open(coach, `/event/${event}`);
  await press('⚙️ Manage > Awards > Create Award');
  await write('Recipient *', 'winger');
  await app.pressEach(stored, [
    ['Give it to @winger > Publish Award', {}, 'Not possible until'],
    ['Publish Award', { awards: 'winger' }, 'Award saved'],
  ]);
});

test('clubs: the owner edits and removes, a member leaves, owners elect an official', async () => {
  const [owner, friend, other] = await app.people('zola', 'friend', 'other');
  const club = await app.backend.insert('clubs', { owner_id: owner.id, name: 'Zola Comets' });
  for (const { id } of [friend, other])
    await app.backend.insert('club_memberships', { club_id: club, user_id: id });
  const league = await app.backend.insert('competitions', {
    name: 'Zola Sunday League',
    organizer_id: owner.id,
    vote_threshold: 1,
  });
  const event = await app.backend.insert('events', {
    author_id: owner.id,
    title: 'Sunday',
    event_date: addDays(localDay(), -1),
    end_date: localDay(),
    competition_id: league,
  });
  const stored = app.row(
    `select (select concat_ws(' ', name, home_ground, founded_year) from clubs) as club,
      (select members_count from clubs) as members,
      (select string_agg(concat_ws(' ', o.role, p.username), ', ') from tournament_officials o join profiles p on p.id = o.user_id) as officials`,
  );
  // Any host links a club: from there its page leads to theirs, which can be reported.
  const comets = await app.backend.insert('sport_teams', { event_id: event, name: 'Comets', club_id: club });
  await app.open(friend);
  await press('Rera Vode > Clubs > Zola Comets > Sunday');
  await press('Close event details');
  // Its open page tells how the day goes.
  await see('0 won, 0 drawn, 0 lost');
  await app.backend.insert('sport_matches', {
    event_id: event,
    home_team_id: comets,
    away_team_id: await app.backend.insert('sport_teams', { event_id: event, name: 'Kites' }),
    home_score: 1,
    away_score: 0,
    status: 'completed',
  });
  await see('1 won, 0 drawn, 0 lost');
  await app.pressEach(stored, [
    [
      'Player, leave the club > Leave club',
      { members: 2 },
      'Request membership',
      'You may still be in the club',
    ],
    ['Back > Close', {}],
  ]);

  await app.open(owner);
  await press('Rera Vode > Clubs > Zola Comets > Edit Club');
  await write('Home ground', 'Zola 3');
  await write('Founded', '20');
  await app.pressEach(stored, [['Save', {}, 'Founding year']]);
  await write('Founded', '2014');
  // What another device has changed meanwhile stays.
  await app.backend.sql(`update clubs set name = 'Zola Stars'`);
  await app.pressEach(stored, [
    ['Save', { club: 'Zola Stars Zola 3 2014' }, 'Saved', 'Could not save'],
    ['Roster (2) > Remove other > Remove', { members: 1 }, 'Roster (1)', 'They may still be in the club'],
    ['Back > Close', {}],
  ]);

  await app.open(other, `/event/${event}`);
  await press('Tournament Governance');
  await see('To vote you need a team');
  await app.pressEach(stored, [
    ['Stand for Log Keeper', {}, 'You need a team (club) to vote'],
    ['Close > Close event details', {}],
  ]);
  await app.open(owner, `/event/${event}`);
  await press('Tournament Governance');
  await app.pressEach(stored, [
    ['Stand for Log Keeper', { officials: 'log_keeper zola' }, 'zola elected!', 'Could not vote'],
  ]);
  await see('@zola elected · 1 teams');
});
