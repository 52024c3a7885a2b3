/*
 * Checks that a reel link under the app's own web address reaches the `incomingLinks` watcher
 * unchanged.
 */
import { incomingLinks } from '../../../shell/links/incomingLinks';
import { openTextLink } from './openTextLink';

// `openTextLink` compares links with this address, so the link below must start with it.
jest.mock('../../../core/settings/settings', () => ({
  ...jest.requireActual('../../../core/settings/settings'),
  APP_WEB_URL: 'https://zuzez.example',
}));

test('opens a shared reel link in the app', async () => {
  const follow = jest.fn();
  incomingLinks.watch(follow);
  await openTextLink('https://zuzez.example/?reel=r9');
  expect(follow).toHaveBeenCalledWith('https://zuzez.example/?reel=r9');
});
