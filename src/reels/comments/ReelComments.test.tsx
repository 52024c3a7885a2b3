import { screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { renderInApp } from '../../ui/testing';
import { ReelCommentList } from './ReelCommentList';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'u' }, profile: null }) }));
jest.mock('./useReelComments', () => ({
  useReelComments: () => ({ pages: { rows: [], state: 'ready' }, text: '', type() {}, send() {} }),
}));

test('keeps the comment input above the Android navigation bar', async () => {
  await renderInApp(
    <SafeAreaInsetsContext value={{ top: 24, right: 0, bottom: 48, left: 0 }}>
      <ReelCommentList reel={{ id: 'r' } as never} onCount={() => {}} />
    </SafeAreaInsetsContext>,
  );
  let below = 0;
  for (let part = screen.getByLabelText('Add a comment').parent; part; part = part.parent) {
    below += StyleSheet.flatten(part.props.style)?.paddingBottom ?? 0;
  }
  expect(below).toBeGreaterThanOrEqual(48);
});
