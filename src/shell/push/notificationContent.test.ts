import { createToastQueue } from '../../ui/toast/toastQueue';
import {
  conversationPartnerOf,
  notificationSoundOf,
  pushTargetOf,
  toastOptionsOf,
  toastTextOf,
} from './notificationContent';

test.each([
  [
    'an event',
    { event_id: 'e1', type: 'message', dm_conversation_id: 'c' },
    ['event', { event_id: 'e1', type: 'message' }],
  ],
  ['a message', { type: 'message' }, ['chats', { type: 'message' }]],
  ['a conversation', { dm_conversation_id: 'c' }, ['chats', { dm_conversation_id: 'c' }]],
  ['a carpool of a deleted event', { event_id: 'e1', rides_with: 'd' }, ['chats', { sender_id: 'd' }]],
  ['a crew', { type: 'crew_invite' }, ['crew', { type: 'crew_invite' }]],
  ['a moderation case', { type: 'moderation_case' }, ['console', { type: 'moderation_case' }]],
  ['a follow', { type: 'follow' }, ['notifications', { type: 'follow' }]],
  ['nothing', {}, ['notifications', {}]],
])('finds the screen for a notification about %s', (_, data, target) =>
  expect(pushTargetOf(data)).toEqual(target),
);

const [me, other] = ['1', '2'].map((digit) => `${digit.repeat(8)}-0000-4000-8000-000000000000`);
test.each([
  [{ sender_id: other }, other],
  [{ dm_conversation_id: `${me}_${other}` }, other],
  [{ sender_id: me, dm_conversation_id: '../../x' }, undefined],
])('conversationPartnerOf(%j) is %s', (data, partner) =>
  expect(conversationPartnerOf(data, me)).toBe(partner),
);

test('conversationPartnerOf returns nothing for guests', () =>
  expect(conversationPartnerOf({ sender_id: other }, undefined)).toBeUndefined());

test.each([
  ['follow', 'follow'],
  ['VIBE_sent', 'reaction'],
  ['reel_like', 'reaction'],
  ['message', 'notification'],
  [null, 'notification'],
])('a notification of type %s plays the sound %s', (type, sound) =>
  expect(notificationSoundOf(type)).toBe(sound),
);

test.each([
  [{ type: 'message', title: 'New Message', body: 'See you there' }, '💬 New message in Rezuva Vo'],
  [{ title: 'Crew invite', body: 'Join us' }, 'Join us'],
  [{ title: 'Crew invite', body: '' }, 'Crew invite'],
  [
    { type: 'missed_digest', title: 'You missed 2 yolvs near you', body: 'Including …' },
    'You missed 2 yolvs near you',
  ],
  [{ type: 'gig_taken', title: '@thabo takes your gig', body: 'Piano · R 450' }, '@thabo takes your gig'],
  // Toasts can't be tapped, so their text must not say "Tap to …".
  [
    { type: 'profile_view', title: 'thabo viewed your profile', body: 'Tap to see who visited' },
    'thabo viewed your profile',
  ],
  [
    { type: 'follow', title: 'FC Zola invited you to join', body: 'Tap to view and accept the invitation' },
    'FC Zola invited you to join',
  ],
  [
    { type: 'event_update', title: '📢 Rooftop Jazz', body: 'We begin at 21:00' },
    '📢 Rooftop Jazz: We begin at 21:00',
  ],
  [
    {
      type: 'act_off',
      title: "You're off the line-up",
      body: 'Ask the host of "Roof" if you didn\'t know.',
    },
    'You\'re off the line-up: Ask the host of "Roof" if you didn\'t know.',
  ],
  [
    {
      type: 'set_changed',
      title: '⏰ The line-up has changed',
      body: 'Look on the page of "Roof" when you are on.',
    },
    '⏰ The line-up has changed: Look on the page of "Roof" when you are on.',
  ],
  [{}, 'New notification'],
])('textOf(%j) is %s', (notice, text) => expect(toastTextOf(notice)).toBe(text));

test.each([
  ['before', [0, 1]],
  ['after', [1, 0]],
])('shows an evacuation notice first if a cancelled lift arrives %s it', (_, order) => {
  const notices = [
    { title: 'Your lift is off', type: 'lift_off' },
    { title: 'Leave by the north gate', type: 'event_update', data: { is_urgent: true } },
  ];
  const queue = createToastQueue();
  for (const at of order) queue.show(notices[at].title, ...toastOptionsOf(notices[at]));
  const read: unknown[] = [];
  for (let now = queue.current(); now; now = queue.current()) {
    read.push(now.message);
    queue.done(now.id);
  }
  expect(read).toEqual(['Leave by the north gate', 'Your lift is off']);
});
