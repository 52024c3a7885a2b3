import { soundOf, textOf, whereTo } from './tapped';

test.each([
  ['an event', { event_id: 'e1', type: 'message', dm_conversation_id: 'c' }, ['event', { event_id: 'e1' }]],
  ['a message', { type: 'message' }, ['chats', { type: 'message' }]],
  ['a conversation', { dm_conversation_id: 'c' }, ['chats', { dm_conversation_id: 'c' }]],
  ['a follow', { type: 'follow' }, ['notifications', { type: 'follow' }]],
  ['nothing', {}, ['notifications', {}]],
])('a tapped notice about %s', (_, data, target) => expect(whereTo(data)).toEqual(target));

test.each([
  ['follow', 'follow'],
  ['VIBE_sent', 'reaction'],
  ['reel_like', 'reaction'],
  ['message', 'notification'],
  [null, 'notification'],
])('a notice of type %s sounds like %s', (type, sound) => expect(soundOf(type)).toBe(sound));

test.each([
  [{ title: 'New Message', body: 'See you there' }, 'See you there'],
  [{ title: 'New Message', body: '' }, 'New Message'],
  [
    { type: 'missed_digest', title: 'You missed 2 yolvs near you', body: 'Including …' },
    'You missed 2 yolvs near you',
  ],
  [{}, 'New notification'],
])('%j says %s', (notice, text) => expect(textOf(notice)).toBe(text));
