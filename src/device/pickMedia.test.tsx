import { pickMedia } from './pickMedia';

jest.mock('../core/settings/platform', () => ({ PLATFORM: 'android' }));
const mockLaunch = jest.fn(async () => ({ assets: [] }));
jest.mock('expo-image-picker', () => ({ launchImageLibraryAsync: mockLaunch }));

test.each([
  ['as it is: a GIF goes on moving', {}, { allowsEditing: false, quality: 1 }],
  ['smaller once it was cut', { crop: [1, 1] as [number, number] }, { allowsEditing: true, quality: 0.85 }],
])('an Android phone hands over a picture %s', async (_, options, asked) => {
  await pickMedia(options);
  expect(mockLaunch).toHaveBeenLastCalledWith(expect.objectContaining(asked));
});
