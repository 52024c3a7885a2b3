/*
 * Checks how people find, follow, report, block and invite each other, and how hidden or blocked
 * people vanish from lists and profiles. Each test creates its own people, prepares rows through
 * the backend, opens the app as the first person and works through the screens by label. Results
 * come from SQL queries or from what is visible. Several tests change the database while a screen
 * is open, so they depend on the app picking up the change without being opened again.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { localDay } from '../../core/time/time';
import { getGhostAlias } from '../../shell/identity/privacy';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, isVisible, tapThrough, write } from './userActions';

const app = renderApp();

test('follows, reports, blocks and unblocks a person', async () => {
  const [me, sipho] = await app.people('lebo', 'sipho');
  // The outer select from profiles serves to return exactly one row, with the subqueries as its
  // columns. The reports are not filtered by sender, so the expected text relies on no other
  // report being stored.
  const storedState = app.row(
    `select (select count(*)::int from follows where follower_id = $1) as follows,
      (select count(*)::int from user_blocks where blocker_id = $1) as blocks,
      (select string_agg(concat_ws(' ', reason, 'by', target_type, target_id), ', ') from reports) as told
     from profiles where id = $1`,
    me.id,
  );
  await app.open(me, '/profile/sipho');
  // The follow button shows the current state, so pressing "Following" unfollows. Blocking takes
  // two presses of "Block", one in the menu and one to confirm, and so does unblocking in the
  // settings.
  await app.pressEach(storedState, [
    ['Follow', { follows: 1 }, 'Following', 'Could not save follow'],
    ['Following', { follows: 0 }, 'Follow', 'Could not unfollow'],
    ['More > Report > Hate speech', {}, 'Report User'],
    [
      'Submit Report',
      { told: `Hate speech by user ${sipho.id}` },
      'Report Submitted',
      'Your report was not sent',
    ],
    ['Done', {}],
    ['More > Block > Block', { blocks: 1 }, '@sipho blocked', 'Could not block'],
    ['Settings > Blocked people', {}],
    ['Unblock @sipho > Unblock', { blocks: 0 }, 'Nobody is blocked', 'Could not unblock'],
  ]);
});

test('answers invitations and manages crews', async () => {
  const [me, owner, friend] = await app.people('zola', 'nomsa', 'kopano');
  // The crew is created with the owner's own client, which makes the owner a member. That is why
  // the crew shows "2 members" once the invited person has joined.
  await owner.client.rpc('create_crew', { p_name: 'Night Shift' });
  const [{ id: crew_id }] = await app.backend.sql('select id from crews');
  await app.backend.insert('crew_invites', { crew_id, inviter_id: owner.id, invitee_id: me.id });
  await app.backend.insert('follows', { follower_id: me.id, following_id: friend.id });
  // "answer" covers invitations sent to this person and "invited" those sent by them, so both
  // directions can be checked in one row. "crews" is null while the person belongs to no crew.
  const storedState = app.row(
    `select (select string_agg(name || ' ' || role, ', ') from crew_members m join crews c on c.id = crew_id
        where user_id = $1) as crews,
      (select string_agg(status, ', ') from crew_invites where invitee_id = $1) as answer,
      (select count(*)::int from crew_invites where inviter_id = $1) as invited`,
    me.id,
  );
  await app.open(me);
  await app.pressEach(storedState, [
    ['Rezuva Vo > Crew', {}],
    ['Decline Night Shift', { answer: 'declined' }, 'Invite declined', 'Could not respond'],
  ]);
  // Declining has used up the invitation, so the same row is set back to pending to test accepting
  // it. The screen stays open and has to offer the invitation again.
  await app.backend.sql(`update crew_invites set status = 'pending'`);
  await app.pressEach(storedState, [
    ['Join Night Shift', { crews: 'Night Shift member', answer: 'accepted' }, '', 'Could not respond'],
    ['Crew Night Shift', {}, '2 members'],
    ['Invite @kopano', { invited: 1 }, 'Invited @kopano', 'Could not invite'],
    ['Leave crew > Leave crew', { crews: null }, 'Left crew', 'Could not update crew'],
    ['New Crew', {}],
  ]);
  // The last step above opened the form for a new crew, so the field exists by now. As owner of
  // this crew the person gets to delete it, where a member could leave.
  await write('Crew name', 'Day Shift');
  await app.pressEach(storedState, [
    ['Create Crew', { crews: 'Day Shift owner' }, 'Crew "Day Shift" created', 'Could not create crew'],
    ['Delete crew > Delete crew', { crews: null }, 'Crew deleted', 'Could not update crew'],
  ]);
});

test('reports a club invitation together with its message', async () => {
  const [me, rude] = await app.people('rorisang', 'rude');
  const club_id = await app.backend.insert('clubs', { name: 'Night FC', owner_id: rude.id });
  const invitation = { club_id, inviter_id: rude.id, invitee_id: me.id, message: 'I know where you sleep' };
  await app.backend.insert('club_invitations', invitation);
  // The profile row merely supplies one result row. The report must store a copy of the reported
  // words, read here from the snapshots.
  const storedState = app.row(
    `select (select string_agg(words, '') from app.reported_content_snapshots where kind = 'club') as told
     from profiles where id = $1`,
    me.id,
  );
  await app.open(me);
  // The club is what gets reported, yet the stored words must hold its name and, on a second line,
  // the message of the invitation.
  await app.pressEach(storedState, [
    ['Rera Vode > Clubs, 1 waiting for an answer > Invites (1) > Report club Night FC > Hate speech', {}],
    ['Submit Report', { told: 'Night FC\nI know where you sleep' }, 'Report Submitted'],
  ]);
});

test('hides blocked people in the directory and crossed paths', async () => {
  const [me, thandi, bongani] = await app.people('palesa', 'thandi', 'bongani');
  const night = { author_id: thandi.id, title: 'Deep End', event_date: localDay() };
  const event_id = await app.backend.insert('events', night);
  // All three are checked in at the same event today, which is what makes them cross paths.
  for (const { id: user_id } of [me, thandi, bongani])
    await app.backend.insert('live_checkins', { event_id, user_id });
  const storedState = app.row(
    `select (select count(*)::int from follows where follower_id = $1) as follows,
      (select count(*)::int from user_blocks where blocker_id = $1) as blocks`,
    me.id,
  );
  await app.open(me);
  await app.pressEach(storedState, [
    ['Rera Vode > Find Them > All Ravazu', {}],
    ['@thandi', {}],
    ['Follow', { follows: 1 }, 'Following', 'Could not save follow'],
    ['More > Block > Block', { follows: 0, blocks: 1 }, 'Message @bongani'],
  ]);
  await expectHidden('Message @thandi');
  await app.pressEach(storedState, [
    ['Back > Crossed', {}, '1 Raroz crosses your path'],
    ['1. @bongani > More > Block > Block', { blocks: 2 }, 'No crossed paths yet'],
  ]);
});

test('filters people in the directory', async () => {
  const [me, ayanda, themba] = await app.people('musa', 'ayanda', 'themba');
  // last_seen is set to now for both, so the online flag alone tells them apart when "Online Now"
  // is pressed.
  const updateProfile = 'update profiles set gender = $2, is_online = $3, last_seen = now() where id = $1';
  await app.backend.sql(updateProfile, [ayanda.id, 'female', false]);
  await app.backend.sql(updateProfile, [themba.id, 'male', true]);
  // Reads the screen instead of the database, because filters store nothing. The names are checked
  // in a fixed order, so the result doesn't depend on how the list is sorted.
  const list = async () => ({ found: ['ayanda', 'themba'].filter((name) => isVisible(`Message @${name}`)) });
  await app.open(me);
  await tapThrough('Rera Vode > Find Them > All Ravazu');
  await expectVisible('Message @ayanda');
  await app.pressEach(list, [
    ['Online Now', { found: ['themba'] }],
    ['All Ravazu', { found: ['ayanda', 'themba'] }],
    ['Describe > ♀ Female', { found: ['ayanda'] }],
    ['Clear All', { found: ['ayanda', 'themba'] }],
  ]);
  // "them" is the beginning of "themba" and does not occur in "ayanda", so a partial name must be
  // enough.
  await write('Search by username...', 'them');
  await expectHidden('Message @ayanda');
  await expectVisible('Message @themba');
});

test('removes a friend who hides from the open directory', async () => {
  const [me, themba] = await app.people('nandi', 'themba_m');
  // The two follow each other, so they are friends when one of them hides.
  for (const [follower, following] of [
    [me, themba],
    [themba, me],
  ])
    await app.backend.insert('follows', { follower_id: follower!.id, following_id: following!.id });
  await app.open(me);
  await tapThrough('Rera Vode > Find Them > All Ravazu');
  await expectVisible('Message @themba_m');
  // Hides the imported pause inside this test and takes no argument: it waits two seconds on the
  // global timer.
  const pause = () => new Promise((resolve) => setTimeout(resolve, 2000));
  await pause(); // wait until the realtime channel has joined
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [themba.id]);
  await expectHidden('Message @themba_m');
  // Clears the farewell mark that goes with hiding. The person must not return to the list, and
  // the pause gives a late update time to arrive before the check.
  await app.backend.sql('update profile_signals set is_farewell = false where is_farewell');
  await pause();
  expect(isVisible('Message @themba_m')).toBe(false);
});

test('shows an alias on a profile that was hidden since', async () => {
  const [me, thabo] = await app.people('amahle', 'thabo_k');
  const notice = { recipient_id: me.id, actor_id: thabo.id, type: 'follow', title: 'A new follower' };
  await app.backend.insert('notifications', notice);
  await app.open(me);
  // The first visit loads the profile while it is still public. The second visit must therefore
  // replace a name the app has already shown.
  await tapThrough('Pings > A new follower');
  await expectVisible('Message');
  await tapThrough('Close');
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [thabo.id]);
  await tapThrough('A new follower');
  // The alias is computed from the user id with the app's own function, so the test needs no fixed
  // name.
  await expectVisible(`@${getGhostAlias(thabo.id)}`);
  expect(isVisible('@thabo_k')).toBe(false);
});

test('explains that hidden people are neither listed nor counted', async () => {
  const [me, hidden, visible] = await app.people('lindi', 'hidden_one', 'visible_one');
  for (const { id: following_id } of [hidden, visible])
    await app.backend.insert('follows', { follower_id: me.id, following_id });
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [hidden.id]);
  await app.open(me);
  // Two people are followed, but the label must say 1. The query returns just the id, since this
  // step changes nothing stored.
  await app.pressEach(app.row('select id from profiles where id = $1', me.id), [
    [
      'Rera Vode > See following list, 1',
      {},
      'Hidden people appear only in the lists of friends they follow back.',
    ],
  ]);
});

test('unblocks only the confirmed person', async () => {
  const [me, ...pests] = await app.people('naledi', 'pest', 'stalker');
  for (const { id: blocked_id } of pests)
    await app.backend.insert('user_blocks', { blocker_id: me.id, blocked_id });
  const blocked = () => app.backend.sql('select blocked_id from user_blocks where blocker_id = $1', [me.id]);
  await app.open(me);
  // Cancelling must leave both blocks in place, which the count of 2 confirms.
  await tapThrough('Rera Vode > Settings > Blocked people > Unblock @pest > Cancel');
  expect(await blocked()).toHaveLength(2);
  await tapThrough('Unblock @pest > Unblock');
  await expectHidden('Unblock @pest');
  await tapThrough('Unblock @stalker');
  // The press has merely opened the question. The wait leaves time for a premature delete to reach
  // the database, so that the check below would notice it.
  await pause(700);
  // The order of the names above makes pests[1] the stalker, the one person who must still be
  // blocked.
  expect(await blocked()).toEqual([{ blocked_id: pests[1].id }]);
  await tapThrough('Unblock');
  await expectVisible('Nobody is blocked');
  expect(await blocked()).toEqual([]);
});
