import { render, screen } from '@testing-library/react-native';
import { ReelFooter } from './ReelFooter';
import { EMPTY_REEL_FORM } from './reelForm';
import type { ReelEditorState } from './useReelEditor';

let mockAge = 30;
let mockHides = false;
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ profile: { age: mockAge } }) }));
jest.mock('../../shell/identity/useIsHidden', () => ({ useIsHidden: () => mockHides }));
jest.mock('../../ui/Icon', () => ({ Icon: () => null }));

const event = { id: 'party', title: 'Matric Dance' } as const;

test.each([
  { age: 16, hides: false, form: { event }, says: 'As you are under 18, only your friends' },
  { age: 16, hides: true, form: { event }, says: 'While you hide, the event’s team alone sees it.' },
  { age: 16, hides: true, form: {}, says: 'You are hidden: others see an alias' },
  { age: 30, hides: true, form: { event }, says: 'You are hidden: others see an alias' },
  { age: 16, hides: false, form: { event, visibility: 'private' as const }, says: null },
  { age: 30, hides: false, form: { event }, says: null },
])('at age $age, hidden $hides, shows the notice $says', ({ age, hides, form, says }) => {
  mockAge = age;
  mockHides = hides;
  render(
    <ReelFooter
      reel={
        { form: { ...EMPTY_REEL_FORM, ...form }, set: () => {}, leaving: null } as unknown as ReelEditorState
      }
    />,
  );
  const notices = screen
    .queryAllByText(/under 18|you hide|are hidden/i)
    .map((text) => String(text.props.children));
  expect(notices).toEqual(says ? [expect.stringContaining(says)] : []);
});
