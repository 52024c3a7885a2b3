import { act, fireEvent, screen } from '@testing-library/react-native';
import { MediaSave, type SaveResult } from '../../device/files/mediaSave';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import { renderInApp } from '../../ui/testing';
import { MediaControls } from './MediaControls';
import { MediaViewer } from './MediaViewer';

test.each<[string, SaveResult]>([
  ['Allow photo access in Settings', { success: false, error: 'Permission denied' }],
  ['The picture could not be saved', { success: false, error: 'No space left' }],
])("explains why a picture can't be saved: %s", async (message, result) => {
  jest.spyOn(MediaSave, 'saveImage').mockResolvedValue(result);
  await renderInApp(
    <MediaControls url="https://x/roof.jpg" isVideo={false} position="column" onLike={() => {}} />,
  );
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Download image' })));
  expect(screen.getByText(message)).toBeTruthy();
});

test('the picture viewer handles taps while the keyboard is open', async () => {
  const media = ['roof', 'stairs'].map((name) => ({ url: `https://x/${name}.jpg`, type: 'image' as const }));
  await renderInApp(
    <AuthContext value={{ user: null } as AuthState}>
      <MediaViewer media={media} containerWidth={300} bleeds={{ top: 0, bottom: 0 }} />
    </AuthContext>,
  );
  expect(screen.getByLabelText('Pictures').props.keyboardShouldPersistTaps).toBe('handled');
});
