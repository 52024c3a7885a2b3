import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { PickStep } from './PickStep';
import type { ReelEditorState } from './useReelEditor';

jest.mock('./UnsentReels', () => ({ UnsentReels: () => null }));

test('shows a loading state while the picked video is downloaded', async () => {
  let arrive = () => {};
  const choose = () =>
    new Promise<void>((resolve) => {
      arrive = resolve;
    });
  render(<PickStep reel={{ choose } as ReelEditorState} />);
  fireEvent.press(screen.getByLabelText('Choose from Gallery'));
  expect(screen.getByText('Opening…')).toBeTruthy();
  await act(async () => arrive());
  expect(screen.queryByText('Opening…')).toBeNull();
});
