import { act, fireEvent, screen } from '@testing-library/react-native';
import { MediaSave, type SaveResult } from '../../device/mediaSave';
import { renderInApp } from '../../ui/testing';
import { MediaControls } from './MediaControls';

test.each<[string, SaveResult]>([
  ['Allow photo access in Settings', { success: false, error: 'Permission denied' }],
  ['The picture could not be saved', { success: false, error: 'No space left' }],
])('whoever can’t save a picture reads: %s', async (words, result) => {
  jest.spyOn(MediaSave, 'saveImage').mockResolvedValue(result);
  await renderInApp(<MediaControls url="https://x/roof.jpg" isVideo={false} isColumn onLike={() => {}} />);
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Download image' })));
  expect(screen.getByText(words)).toBeTruthy();
});
