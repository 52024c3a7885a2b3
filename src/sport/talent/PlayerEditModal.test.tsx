/*
 * Checks through the real form that "Save" waits for a running photo upload, and that a removed
 * photo is stored as null.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { TalentEngine } from '../../data/sport/talentEngine';
import { renderInApp } from '../../ui/testing';
import { PlayerEditModal } from './PlayerEditModal';
import type { CardPlayer } from './usePlayerCard';

/**
 * Holds the resolver of each started upload, so the test decides when one ends. Jest lifts mock
 * factories above the imports and lets them use outer variables only if their names begin with
 * "mock".
 */
const mockUploads: ((url: string) => void)[] = [];
jest.mock('../../shell/pictures/pickPicture', () => ({
  pickPicture: async () => ({ uri: 'file:///me.png' }),
}));
jest.mock('../../data/kit/storeMedia', () => ({
  storeMedia: () => new Promise((resolve) => mockUploads.push(resolve)),
}));

const player = { id: 'tumi', full_name: 'Tumi M', category: 'comedy', photo_url: null } as CardPlayer;
const tap = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));

test('saves a photo whose upload is still running, and removes it again', async () => {
  const update = jest.spyOn(TalentEngine, 'updateTalent').mockResolvedValue(true as never);
  const url = 'https://pictures.example/me.png';
  await renderInApp(<PlayerEditModal player={player} birthDate={null} onClose={() => {}} />);
  await tap('Upload a photo');
  await tap('Save');
  // The upload is still pending, so nothing may have been sent yet.
  expect(update).not.toHaveBeenCalled();
  await act(async () => mockUploads[0](url));
  expect(update).toHaveBeenLastCalledWith('tumi', { photo_url: url });
  await screen.unmount();

  // A fresh form, since the fields take their start values only once.
  const withPhoto = { ...player, photo_url: url };
  await renderInApp(<PlayerEditModal player={withPhoto} birthDate={null} onClose={() => {}} />);
  await tap('Remove photo');
  await tap('Save');
  expect(update).toHaveBeenLastCalledWith('tumi', { photo_url: null });
});
