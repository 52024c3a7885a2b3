/*
 * Covers private messages, event chats, message requests and notifications as the signed-in user
 * sees them. Other people's messages, roles and notices are put straight into the backend, some
 * before the app opens and some while it is open, so that realtime updates are tested too. Refused
 * requests are simulated to see that a draft survives and can be sent again. The tests share one
 * `app`, so global state such as `AppState` has to be put back.
 */
import { AppState } from 'react-native';
import { waitUntil } from '../../core/backend/testing';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();
type Person = { id: string };

/**
 * Stores a message without using the screen. It counts as accepted by default, and passing false
 * turns it into a message request.
 */
const say = (from: Person, to: Person, body: string, request_accepted = true) =>
  app.backend.insert('messages', { sender_id: from.id, recipient_id: to.id, body, request_accepted });

test('reacts to, deletes, shares and answers messages', async () => {
  const [me, sipho, friend] = await app.people('lebo', 'sipho', 'friend');
  await say(friend, me, 'You there?');
  await say(me, sipho, 'My line');
  await say(sipho, me, 'His line');
  // Reads the conversation with sipho only, so the line from friend is not part of it. Deleted
  // messages drop out, and cards are counted apart from text. The shared copy goes to friend and
  // is found by its ending, which allows for text in front of the original line.
  const storedState = app.row(
    `select string_agg(body, ' / ' order by created_at) filter (where message_type = 'text') as lines,
      string_agg(reaction, '') as reactions, count(parent_id)::int as replies,
      count(*) filter (where message_type = 'vibe_card')::int as cards,
      (select count(*)::int from messages where recipient_id = $2 and body like '%His line') as shared
     from messages where $1 in (sender_id, recipient_id) and deleted_at is null`,
    sipho.id,
    friend.id,
  );
  await app.open(me);
  // The same reaction pressed twice is taken back, and `string_agg` then returns null because no
  // reaction is left. Deleting the user's own line leaves "His line" alone.
  await app.pressEach(storedState, [
    ['Rezuva Vo > @sipho', {}],
    ['hold sipho > React with 🔥', { reactions: '🔥' }, 'Reaction: 🔥', 'Could not react'],
    ['hold sipho > React with 🔥', { reactions: null }, '', 'Could not react'],
    ['hold You > Delete > Delete', { lines: 'His line' }, '', 'Could not delete this message'],
    ['hold sipho > Select > Share to...', {}],
    ['Share with friend', { shared: 1 }, 'Shared selected messages', 'Failed to share messages'],
    ['hold sipho > Reply', {}],
  ]);
  await write('Message', 'Ten minutes');
  // The refusal must store nothing and keep both the text and the message it answers. The next
  // step proves this, as sending again adds the line and raises `replies` to 1.
  await app.refused(() => app.pressEach(storedState, [['Send', {}, 'Please try again']]));
  await app.pressEach(storedState, [
    ['Send again', { lines: 'His line / Ten minutes', replies: 1 }],
    ['Attach > Rera Vode', { cards: 1 }],
  ]);
});

// The user is the author of the event and may therefore pin and delete what a guest wrote.
test('pins, answers and deletes messages in an event chat', async () => {
  const [me, guest] = await app.people('bouncer', 'dancer');
  const event_id = await app.backend.insert('events', { author_id: me.id, title: 'Amber Room' });
  const messageFields = { event_id, user_id: guest.id };
  await app.backend.insert('event_chat_messages', { ...messageFields, message: 'Shuttle at the red gate' });
  // Deleted messages keep their row and are only marked, so `lines` leaves them out by that mark.
  const storedState = app.row(
    `select string_agg(message, ' / ' order by created_at) filter (where not deleted) as lines,
      count(*) filter (where pinned)::int as pinned from event_chat_messages where event_id = $1`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await app.pressEach(storedState, [
    ['Event Chat', {}, 'Shuttle at the red gate'],
    ['hold dancer > Pin message', { pinned: 1 }, '', 'Could not pin this message'],
    ['Unpin', { pinned: 0 }, '', 'Could not unpin this message'],
    ['hold dancer > Reply', {}, 'Replying to @dancer'],
  ]);
  await write('Message', 'Until one');
  // A refused message explains itself and can be sent again without typing. It then appears after
  // the guest's message, in the order of creation.
  await app.refused(() =>
    app.pressEach(storedState, [['Send', {}, 'You are not allowed to chat in this event.']]),
  );
  await app.pressEach(storedState, [
    ['Send again', { lines: 'Shuttle at the red gate / Until one' }],
    ['hold dancer > Delete', { lines: 'Until one' }, '', 'Could not delete this message'],
  ]);
});

// The user opens the chat as an ordinary guest and becomes a moderator while it is on the screen.
// The pinned message is needed because its Unpin button shows that the new rights have arrived.
test('enables moderation in an open event chat after a new role', async () => {
  const [me, host] = await app.people('helper', 'busy_host');
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'Open Room' });
  const messageFields = { event_id, user_id: host.id, message: 'Doors at six', pinned: true };
  await app.backend.insert('event_chat_messages', messageFields);
  const storedState = app.row(
    'select count(*)::int as pinned from event_chat_messages where pinned and event_id = $1',
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await tapThrough('Event Chat');
  // Seeing the message first makes sure that the chat was loaded before the role existed.
  await expectVisible('Doors at six');
  await app.backend.insert('event_roles', { event_id, user_id: me.id, role: 'moderator' });
  await app.pressEach(storedState, [['Unpin', { pinned: 0 }]]);
});

// The block is made from the profile of the sender, reached through their message. The chat must
// then drop that message without being opened again.
test('blocks a user from an event chat and hides their messages', async () => {
  const [me, pest, host] = await app.people('annoyed', 'shouter', 'loud_host');
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'Loud Room' });
  await app.backend.insert('event_chat_messages', { event_id, user_id: pest.id, message: 'Answer me' });
  const storedState = app.row('select count(*)::int as blocks from user_blocks where blocker_id = $1', me.id);
  await app.open(me, `/event/${event_id}`);
  await app.pressEach(storedState, [
    ['Event Chat', {}, 'Answer me'],
    ['hold shouter > View profile', {}, '@shouter'],
    ['More > Block > Block', { blocks: 1 }],
  ]);
  await expectHidden('Answer me');
});

test('declines and accepts message requests', async () => {
  const [me, fan, pest] = await app.people('star', 'fan', 'pest');
  // Both messages are stored as requests, so `accepted` starts as false.
  await say(fan, me, 'Hi', false);
  await say(pest, me, 'Hey you', false);
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [me.id]);
  // `bool_or` is true as soon as one message with the user is accepted. Answers are limited to
  // what the user wrote, because the requests themselves are in the same rows.
  const storedState = app.row(
    `select bool_or(request_accepted) as accepted, string_agg(body, ' / ') filter (where sender_id = $1) as answers,
      (select count(*)::int from user_blocks where blocker_id = $1) as blocks
     from messages where $1 in (sender_id, recipient_id)`,
    me.id,
  );
  await app.open(me);
  // Blocking one sender leaves the other request untouched. Lock In accepts it and also sends an
  // answer, so two columns change in one step.
  await app.pressEach(storedState, [
    ['Rezuva Vo > @pest', {}, '@pest wants to link up'],
    ['Block @pest > Block', { blocks: 1 }, '', 'Could not block'],
    ['@fan', {}, 'You are hidden, but @fan reads your name once you write to them.'],
    ['Lock In', { accepted: true, answers: "🔒 Locked in! Let's talk." }, '', 'Could not accept request'],
  ]);
  // The warning applies only before the first answer, which Lock In has just sent.
  await expectHidden('You are hidden, but @fan reads your name once you write to them.');
});

test('marks notifications as read', async () => {
  const [me, sipho] = await app.people('zola', 'kopano');
  const notice = { recipient_id: me.id, actor_id: sipho.id, type: 'follow', body: '' };
  for (const title of ['One', 'Two', 'Three'])
    await app.backend.insert('notifications', { ...notice, title });
  // The titles are sorted by the alphabet and not by age. All three would read "One, Three, Two",
  // and opening One leaves "Three, Two".
  const storedState = app.row(
    `select string_agg(title, ', ' order by title) as unread from notifications where recipient_id = $1 and not read`,
    me.id,
  );
  // Visible notifications are marked as read after a moment, except in the background.
  AppState.currentState = 'background';
  await app.open(me);
  await app.pressEach(storedState, [
    ['Pings > One', { unread: 'Three, Two' }, '@kopano'],
    ['Close', {}],
    ['Mark all read', { unread: null }, '', 'Your Pings could not be marked as read'],
  ]);
  // The value is global, and later tests of this file expect an app in the foreground.
  AppState.currentState = 'active';
});

test("closes the user's realtime channels on sign-out", async () => {
  const [me] = await app.people('naledi');
  await app.open(me);
  // The channel has to be open first. Without this wait, the check after signing out could pass
  // before a channel had existed.
  await waitUntil(app.channels, (topics) => topics.join().includes(me.id));
  await tapThrough('Rera Vode > Settings > Sign out > Sign out');
  await waitUntil(app.channels, (topics) => !topics.join().includes(me.id));
});

// A user of 16 writes to somebody they don't follow, and the messages are refused. If these were
// counted as requests, three of them would use up the limit.
test("doesn't count refused messages as requests", async () => {
  const [me, other] = await app.people('young', 'grown_up');
  await app.backend.sql(`update profiles set birth_date = now() - interval '16 years' where id = $1`, [
    me.id,
  ]);
  await app.open(me);
  await tapThrough('Rera Vode > Find Them > All Ravazu');
  await write('Search by username...', 'grown_up');
  await tapThrough('Message @grown_up');
  // Three messages are exactly as many as the limit allows, so a wrong count would show here.
  for (const messageFields of ['Hi', 'Hello', 'There?']) {
    await write('Message', messageFields);
    await tapThrough('Send');
  }
  await expectVisible('Follow them first, so that they can answer you.');
  await expectHidden('Waiting for @grown_up to accept your request...');

  // Refused messages don't count towards the limit for message requests.
  await app.backend.insert('follows', { follower_id: me.id, following_id: other.id });
  // The follow was added in the backend, and sending again is enough for the message to go
  // through. Now it is a request that waits for an answer.
  await tapThrough('Send again');
  await expectVisible('Waiting for @grown_up to accept your request...');
  await expectHidden('3 messages sent');
});

// The booking lets the provider write a fourth message although the client has not answered yet.
test('allows a booked provider more than three messages', async () => {
  const [me, client] = await app.people('mover', 'at_home');
  await app.backend.insert('service_bookings', { client_id: client.id, provider_id: me.id });
  await app.open(me);
  await tapThrough('Rera Vode > Find Them > All Ravazu');
  await write('Search by username...', 'at_home');
  await tapThrough('Message @at_home');
  const storedState = app.row('select count(*)::int as lines from messages where sender_id = $1', me.id);
  // The stored count must rise by one with each message, so a refusal at the fourth would leave it
  // at 3.
  for (const messageCount of [1, 2, 3, 4]) {
    await write('Message', `I am outside, ${messageCount}`);
    await app.pressEach(storedState, [
      ['Send', { lines: messageCount }, 'Waiting for @at_home to accept your request...'],
    ]);
  }
  await expectHidden('4 messages sent');
});

test('updates the badge after a notification was deleted', async () => {
  const [me, sender] = await app.people('lindiwe', 'gone');
  const notice = {
    recipient_id: me.id,
    actor_id: sender.id,
    type: 'follow',
    title: 'New Follower',
    body: '',
  };
  await app.open(me);
  // A notice inserted before the channel is open could be missed, and the badge is meant to come
  // from the realtime event.
  await waitUntil(app.channels, (topics) => topics.join().includes(me.id));
  await app.backend.insert('notifications', notice);
  await expectVisible('Pings, 1 unread');
  // Wait for the counts requested at startup. Otherwise they could hide the badge instead of the realtime
  // event.
  await new Promise((resolve) => setTimeout(resolve, 2500));
  // The row disappears without having been read, so the badge must follow the deletion itself.
  await app.backend.sql('delete from notifications where actor_id = $1', [sender.id]);
  await tapThrough('Pings');
  await expectHidden('Pings, 1 unread');
});
