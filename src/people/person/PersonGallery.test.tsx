/*
 * Renders a gallery of one photo and one video, and checks that both are labelled by position and
 * that pressing the video turns its play button into a stop button.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { renderInApp } from '../../ui/testing';
import { PersonGallery } from './PersonGallery';

jest.mock('../../ui/media/InlinePlayer', () => ({ InlinePlayer: () => null }));

test('plays videos in the gallery of another person', async () => {
  await renderInApp(<PersonGallery pictures={['https://x/roof.jpg', 'https://x/dance.mp4']} />);
  expect(screen.getByLabelText('Picture 1')).toBeTruthy();
  fireEvent.press(screen.getByRole('button', { name: 'Play video 2' }));
  expect(screen.getByRole('button', { name: 'Stop video 2' })).toBeTruthy();
});
