/*
 * Checks the title that the status box shows once hiding is done: invisible while before_panic is
 * null, Ghost when it is set and a setting is on.
 */
import { screen } from '@testing-library/react-native';
import { renderInApp } from '../../ui/testing';
import { UndoDisappear } from './UndoDisappear';

/**
 * Jest lifts the mock calls above the imports and lets their factories use outer variables only if
 * the names start with "mock".
 */
let mockProfile = {};
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ profile: mockProfile }) }));
jest.mock('../../shell/identity/useIdentity', () => ({ useIdentity: () => ({ hidden: 'gone' }) }));

test.each([
  ['before the profile is refetched', null, "You're invisible"],
  ['with a setting switched on again', { at: '2026-12-26' }, "You're a Ghost"],
])('shows the visibility of a user after disappearing: %s', async (_, before_panic, title) => {
  // Set before rendering because the mocked useAuth reads the variable on each call.
  mockProfile = { before_panic, is_discoverable: true };
  await renderInApp(<UndoDisappear />);
  expect(screen.getByText(title)).toBeTruthy();
});
