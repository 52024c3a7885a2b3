/*
 * Follows performers, guests, award winners and club members through the rendered app, often
 * switching between several signed-in people within one test. Rows inserted through the backend
 * set the scene, `app.open` signs in the next person, and `app.pressEach` checks each tap against
 * a row that `app.row` reads. Writes made directly in the middle of a test imitate a second
 * device; the forms must keep those changes when they save. Many steps close the event details
 * first, so that the next person starts from a known screen.
 */
import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

test('tags, scores and rates a performer who claims the card', async () => {
  const [host, tumi, fan] = await app.people('late_jokes', 'tumi', 'fan');
  const event = await app.backend.insert('events', {
    author_id: host.id,
    title: 'The Late Jokes',
    category: 'art',
    categories: ['comedy'],
    event_date: localDay(),
    event_time: '00:00',
  });
  // `user_id = $1` is null while nobody owns the card and is then skipped, so a claim shows up as
  // a trailing t. The card subquery may return one row at most, so this reader can't be used once
  // a second player exists.
  const storedState = app.row(
    `select (select string_agg(concat_ws(' ', guest_name, role, rating, placement, award), ', ') from event_guests) as guests,
      (select concat_ws(' ', full_name, category, headline, nationality, user_id = $1) from players) as card,
      (select string_agg(concat_ws(' ', rating, note), ', ') from player_match_ratings) as ratings,
      (select count(*)::int from player_followers) as fans`,
    tumi.id,
  );
  await app.open(host, `/event/${event}`);
  await tapThrough('Manage, Guests & Lineup');
  await expectVisible('No guests yet');
  await write('Search a player, or type a new name…', 'Tumi M');
  // One tap creates two rows: the guest entry and a player card. The card takes "comedy" from the
  // event's `categories`, not "art" from its `category`.
  await app.pressEach(storedState, [
    [
      'Create “Tumi M”',
      { guests: 'Tumi M performer', card: 'Tumi M comedy' },
      'Added Tumi M',
      'Could not add guest',
    ],
    ['Score Tumi M', {}, 'RATING /10'],
  ]);
  await write('RATING /10', '11');
  await app.pressEach(storedState, [['Save', {}, 'Rating must be 0–10']]);
  // The decimal comma is accepted and stored as 7.5, while 11 above is rejected as out of range
  // and stores nothing.
  await write('RATING /10', '7,5');
  await write('AWARD', 'Best Set');
  await app.pressEach(storedState, [
    ['Save', { guests: 'Tumi M performer 7.5 Best Set' }, 'Saved', 'Could not save'],
  ]);
  // Meanwhile the host changes the rating on another phone.
  await app.backend.sql('update event_guests set rating = 8');
  await app.pressEach(storedState, [['Score Tumi M', {}, 'RATING /10']]);
  await write('AWARD', 'Best Newcomer');
  // The save has to keep the rating of 8 from the other phone and change just the award. Falling
  // back to the 7.5 typed earlier would fail here.
  await app.pressEach(storedState, [
    ['Save', { guests: 'Tumi M performer 8 Best Newcomer' }, 'Performer · Best Newcomer · ★ 8.0'],
    ['Close > Close event details', {}],
  ]);

  await app.open(tumi, `/event/${event}`);
  await app.pressEach(storedState, [
    ['Tumi M', {}, 'Comedian'],
    [
      'This is me > Claim this card',
      { card: 'Tumi M comedy t' },
      'Player profile claimed',
      'Could not claim this profile',
    ],
    ['Edit', {}, 'Edit Profile'],
  ]);
  // The owner of a card isn't offered to follow it.
  await expectHidden('Follow Player');
  await write('HEADLINE', 'Laughs last');
  // The format is right but the day doesn't exist, so the check has to know the calendar and not
  // just the pattern.
  await write('DATE OF BIRTH', '1999-02-30');
  await app.pressEach(storedState, [['Save', {}, 'Date of birth must be YYYY-MM-DD']]);
  await write('DATE OF BIRTH', '1999-02-28');
  // Meanwhile the owner of the card changes the nationality on another phone.
  await app.backend.sql(`update players set nationality = 'ZA'`);
  // The headline comes from the form and ZA from the other phone. A save that wrote the form's
  // old, empty nationality would lose the second one.
  await app.pressEach(storedState, [
    ['Save', { card: 'Tumi M comedy Laughs last ZA t' }, 'Profile saved', 'Could not save'],
    ['Close > Close event details', {}],
  ]);

  await app.open(fan, `/event/${event}`);
  // Submitting without a rating gets the same message as a rating out of range, and no row is
  // stored.
  await app.pressEach(storedState, [
    ['Tumi M', {}, 'Comedian'],
    ['Follow Player', { fans: 1 }, 'Following', 'That did not work'],
    ['Rate > Submit rating', {}, 'Rating must be 0–10'],
  ]);
  await write('Rating, 0 to 10', '7,5');
  await write('Note', 'My stomach hurts');
  await app.pressEach(storedState, [
    ['Submit rating', { ratings: '7.5 My stomach hurts' }, 'Rating saved', 'Could not save rating'],
    ['Close > Close event details', {}],
  ]);

  await app.open(tumi, `/event/${event}`);
  await tapThrough('Tumi M');
  await expectVisible('My stomach hurts');
  // Just the note is removed. The rating row stays, so the result goes from "7.5 My stomach hurts"
  // to "7.5".
  await app.pressEach(storedState, [
    ['Remove the note of @fan', { ratings: '7.5' }, undefined, 'The note is still there'],
  ]);
  await expectHidden('My stomach hurts');
  await tapThrough('Close > Close event details');
  await app.open(fan, `/event/${event}`);
  await tapThrough('Tumi M > Rate');
  await expectVisible('Your note was taken off this card. The rating counts.');

  // This card has no owner and could be claimed, but Tumi already has one. It is inserted after
  // the last use of `storedState`, which can read a single player only.
  const player_id = await app.backend.insert('players', { full_name: 'Lele', category: 'comedy' });
  await app.backend.insert('event_guests', {
    event_id: event,
    player_id,
    guest_name: 'Lele',
    role: 'performer',
  });
  await tapThrough('Close > Close event details');
  await app.open(tumi, `/event/${event}`);
  await tapThrough('Lele > This is me');
  await expectVisible('You have a card already');
});

test('tags the owner of a claimed card only after confirmation', async () => {
  const [host, stranger] = await app.people('picks_acts', 'claims_cards');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Real Night',
    event_date: localDay(),
  });
  // Setting `user_id` makes this a claimed card, which is what triggers the question before
  // tagging.
  await app.backend.insert('players', { full_name: 'DJ Real', user_id: stranger.id });
  // The left join keeps guests that aren't linked to an account. They print as the role alone,
  // while a linked guest also shows the username.
  const storedState = app.row(
    `select (select string_agg(concat_ws(' ', g.role, p.username), ', ' order by g.created_at)
       from event_guests g left join profiles p on p.id = g.user_id where g.event_id = $1) as guests`,
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  await tapThrough('Manage, Guests & Lineup');
  await write('Search a player, or type a new name…', 'DJ Real');
  await tapThrough('DJ Real');
  await expectVisible('The card “DJ Real” belongs to @claims_cards');
  await app.pressEach(storedState, [['Tag only the name', { guests: 'performer' }, 'Added DJ Real']]);
  await write('Search a player, or type a new name…', 'DJ Real');
  // The same card may be tagged again in another role. "Host" is chosen first, and the
  // confirmation then links the account, so the new entry reads "host claims_cards" while the
  // earlier one stays a bare name.
  await app.pressEach(storedState, [
    ['Host', {}],
    ['DJ Real > Yes, tag @claims_cards', { guests: 'performer, host claims_cards' }, 'Added DJ Real'],
  ]);
});

test('lets guests leave the line-up, but not the host', async () => {
  const [host, dj] = await app.people('spins', 'guest_dj');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Back to back',
    event_date: localDay(),
  });
  // The host is put on the line-up too. Otherwise the missing "Take me off" would prove nothing
  // about hosts.
  for (const { id: user_id, username: guest_name } of [host, dj])
    await app.backend.insert('event_guests', { event_id, user_id, guest_name, role: 'dj' });
  const storedState = app.row(
    `select (select string_agg(guest_name, ', ') from event_guests where event_id = $1) as guests`,
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  // The line-up has to be on screen before the next check, because the button would also be absent
  // from a page that is still loading.
  await expectVisible('Hype spins');
  await expectHidden('Take me off');
  await app.open(dj, `/event/${event_id}`);
  await app.pressEach(storedState, [['Take me off > Take me off', { guests: 'spins' }]]);
  await expectHidden('Hype guest_dj');
});

test("gives a minor's award to the name only", async () => {
  const [coach, player] = await app.people('coach', 'winger');
  await app.backend.sql('update profiles set birth_date = $1 where id = $2', ['2012-03-03', player.id]);
  const event = await app.backend.insert('events', {
    author_id: coach.id,
    title: 'Under 15',
    category: 'sport',
    categories: ['football'],
    event_date: localDay(),
  });
  // The recipient's account id would follow the name if the award were linked, so "winger" alone
  // proves that just the name was stored.
  const storedState = app.row(
    `select (select string_agg(concat_ws(' ', recipient_name, recipient_user_id), ', ') from event_awards where event_id = $1) as awards`,
    event,
  );
  await app.open(coach, `/event/${event}`);
  await tapThrough('⚙️ Manage > Awards > Create Award');
  await write('Recipient *', 'winger');
  // Choosing the account makes the first attempt fail without storing anything. The second tap on
  // "Publish Award" then goes through with the name only, so the refused link must not be sent
  // again.
  await app.pressEach(storedState, [
    ['Give it to @winger > Publish Award', {}, 'Not possible until'],
    ['Publish Award', { awards: 'winger' }, 'Award saved'],
  ]);
});

test('edits a club, removes members and elects an official', async () => {
  const [owner, friend, member] = await app.people('zola', 'friend', 'other');
  const club = await app.backend.insert('clubs', { owner_id: owner.id, name: 'Zola Comets' });
  for (const { id } of [friend, member])
    await app.backend.insert('club_memberships', { club_id: club, user_id: id });
  // With a threshold of 1, a single vote decides an election.
  const league = await app.backend.insert('competitions', {
    name: 'Zola Sunday League',
    organizer_id: owner.id,
    vote_threshold: 1,
  });
  // The event began yesterday and ends today, so it is still running during the test.
  const event = await app.backend.insert('events', {
    author_id: owner.id,
    title: 'Sunday',
    event_date: addDays(localDay(), -1),
    end_date: localDay(),
    competition_id: league,
  });
  const storedState = app.row(
    `select (select concat_ws(' ', name, home_ground, founded_year) from clubs) as club,
      (select members_count from clubs) as members,
      (select string_agg(concat_ws(' ', o.role, p.username), ', ') from tournament_officials o join profiles p on p.id = o.user_id) as officials`,
  );
  // Any host can link a club to their event, so the club's page links to the event, where it can be reported.
  const comets = await app.backend.insert('sport_teams', { event_id: event, name: 'Comets', club_id: club });
  await app.open(friend);
  await tapThrough('Rera Vode > Clubs > Zola Comets > Sunday');
  await tapThrough('Close event details');
  // The open club page updates its results.
  await expectVisible('0 won, 0 drawn, 0 lost');
  // The linked team wins 1–0 at home, which counts as a win for the club. The opposing team has no
  // club and is inserted first, because the match needs its id.
  await app.backend.insert('sport_matches', {
    event_id: event,
    home_team_id: comets,
    away_team_id: await app.backend.insert('sport_teams', { event_id: event, name: 'Kites' }),
    home_score: 1,
    away_score: 0,
    status: 'completed',
  });
  await expectVisible('1 won, 0 drawn, 0 lost');
  // The owner counts as a member as well: three people before this step, two after it, and one
  // once the owner removes the other member below.
  await app.pressEach(storedState, [
    [
      'Player, leave the club > Leave club',
      { members: 2 },
      'Request membership',
      'You may still be in the club',
    ],
    ['Back > Close', {}],
  ]);

  await app.open(owner);
  await tapThrough('Rera Vode > Clubs > Zola Comets > Edit Club');
  await write('Home ground', 'Zola 3');
  // "20" is a number but no plausible year, so the form must reject it and leave the club
  // unchanged.
  await write('Founded', '20');
  await app.pressEach(storedState, [['Save', {}, 'Founding year']]);
  await write('Founded', '2014');
  // Changes from another device are kept.
  await app.backend.sql(`update clubs set name = 'Zola Stars'`);
  // The form opened with the old name "Zola Comets". The save may send just the edited ground and
  // year, or it would undo the renaming to "Zola Stars".
  await app.pressEach(storedState, [
    ['Save', { club: 'Zola Stars Zola 3 2014' }, 'Saved', 'Could not save'],
    ['Roster (2) > Remove other > Remove', { members: 1 }, 'Roster (1)', 'They may still be in the club'],
    ['Back > Close', {}],
  ]);

  // This person was just removed from the club and so has no team at the event. Standing for a
  // role is refused and no official is stored.
  await app.open(member, `/event/${event}`);
  await tapThrough('Tournament Governance');
  await expectVisible('Only clubs that play here vote');
  await app.pressEach(storedState, [
    ['Stand for Log Keeper', {}, 'You need a team (club) to vote'],
    ['Close > Close event details', {}],
  ]);
  await app.open(owner, `/event/${event}`);
  await tapThrough('Tournament Governance');
  // The owner's club plays here through the linked team, so standing also casts that club's vote.
  // One vote meets the threshold of 1, and the election is decided at once.
  await app.pressEach(storedState, [
    ['Stand for Log Keeper', { officials: 'log_keeper zola' }, 'zola elected!', 'Could not vote'],
  ]);
  await expectVisible('@zola elected · 1 teams');
});
