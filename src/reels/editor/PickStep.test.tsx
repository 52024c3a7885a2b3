import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { PickStep } from './PickStep';
import type { ReelEditorState } from './useReelEditor';

jest.mock('./UnsentReels', () => ({ UnsentReels: () => null }));

test('whoever has chosen a video that the phone keeps online sees that it is on its way', async () => {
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
