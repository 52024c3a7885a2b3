import type { ThreadMessage } from '../../thread/thread';
import { vibeCardText } from '../attach/vibeCardText';
import { forwardText, tooLongProblem } from './forwardText';

const message = (id: string, sender_id: string, body: string | null) =>
  ({ id, sender_id, body }) as ThreadMessage;

test('the chosen messages go on as one text, in the order of the conversation', () => {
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

test('more than a message holds is refused; letters count as the backend counts them', () => {
  expect(tooLongProblem('🔥'.repeat(4000))).toBe('');
  expect(tooLongProblem('🔥'.repeat(4012))).toContain('12 letters too long');
});

test.each([
  [
    { username: 'thandi', vibe_score: 12.96, bio: ' Front\n\nrow ' },
    '🎴 Rera Vode\n@thandi\n⚡ 12 pts\n"Front row"',
  ],
  [{ username: '', vibe_score: null, bio: null, email: 'a@b.example' }, '🎴 Rera Vode\n@Raroz\n⚡ 0 pts'],
])('a Rera Vode: %j', (profile, text) => expect(vibeCardText(profile as never)).toBe(text));
