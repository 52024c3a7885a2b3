/*
 * Checks the plain text built for forwarded messages and for profile cards, along with the length
 * limit.
 */
import type { ThreadMessage } from '../../thread/thread';
import { vibeCardText } from '../attach/vibeCardText';
import { forwardText, tooLongProblem } from './forwardText';

const message = (id: string, sender_id: string, body: string | null) =>
  ({ id, sender_id, body }) as ThreadMessage;

// The ids are given in reverse and include one without a message, which shows that the order comes
// from the thread and unknown ids are ignored. A null body becomes the placeholder label.
test('joins selected messages in conversation order', () => {
  const messages = [
    message('a', 'me', null),
    message('b', 'naledi', 'Left out'),
    message('c', 'naledi', 'At nine?'),
    message('d', 'me', 'Check out this Yolv!'),
  ];
  const thread = { me: 'me', partner: { id: 'naledi', username: 'naledi', avatar_url: null }, messages };
  expect(forwardText(thread, new Set(['d', 'c', 'a', 'gone']), 'thandi')).toBe(
    [
      '🔒 Shared messages from chat with @naledi:',
      '> **@thandi**: [Media/Shared Event]',
      '> **@naledi**: At nine?',
      '> **@thandi**: Check out this Yolv!',
    ].join('\n'),
  );
});

// Each emoji takes two UTF-16 units, so 4000 of them have a length of 8000 and still pass;
// characters are what counts.
test('rejects forwarded text over the limit, counting characters like the backend', () => {
  expect(tooLongProblem('🔥'.repeat(4000))).toBe('');
  expect(tooLongProblem('🔥'.repeat(4012))).toContain('12 letters too long');
});

// The score is rounded down, line breaks in the bio collapse to single spaces, and the email never
// reaches the card.
test.each([
  [
    { username: 'thandi', vibe_score: 12.96, bio: ' Front\n\nrow ' },
    '🎴 Rera Vode\n@thandi\n⚡ 12 pts\n"Front row"',
  ],
  [{ username: '', vibe_score: null, bio: null, email: 'a@b.example' }, '🎴 Rera Vode\n@Raroz\n⚡ 0 pts'],
])('builds the text of a Rera Vode card from %j', (profile, text) =>
  expect(vibeCardText(profile as never)).toBe(text),
);
