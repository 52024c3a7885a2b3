import { render, screen } from '@testing-library/react-native';
import { OPENING } from './form';
import { ReelFoot } from './ReelFoot';
import type { NewReelState } from './useNewReel';

let mockAge = 30;
let mockHides = false;
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ profile: { age: mockAge } }) }));
jest.mock('../../shell/identity/useHides', () => ({ useHides: () => mockHides }));
jest.mock('../../ui/Icon', () => ({ Icon: () => null }));

const event = { id: 'party', title: 'Matric Dance' } as const;

test.each([
  { age: 16, hides: false, form: { event }, says: 'As you are under 18, only your friends' },
  { age: 16, hides: true, form: { event }, says: 'While you hide, the event’s team alone sees it.' },
  { age: 16, hides: true, form: {}, says: 'You are hidden: others see an alias' },
  { age: 30, hides: true, form: { event }, says: 'You are hidden: others see an alias' },
  { age: 16, hides: false, form: { event, visibility: 'private' as const }, says: null },
  { age: 30, hides: false, form: { event }, says: null },
])('at $age, hiding: $hides, "Post" stands beside: $says', ({ age, hides, form, says }) => {
  mockAge = age;
  mockHides = hides;
  render(
    <ReelFoot
      reel={{ form: { ...OPENING, ...form }, set: () => {}, leaving: null } as unknown as NewReelState}
    />,
  );
  const told = screen
    .queryAllByText(/under 18|you hide|are hidden/i)
    .map((text) => String(text.props.children));
  expect(told).toEqual(says ? [expect.stringContaining(says)] : []);
});
