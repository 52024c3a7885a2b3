/*
 * Mounts the alert twice against a mocked backend to check that what arrives between the two
 * counts as new.
 */
import { screen } from '@testing-library/react-native';
import { renderInApp } from '../../ui/testing';
import NewSafetyAlert from './NewSafetyAlert';

/**
 * Jest lets a hoisted mock factory use outer variables only if their names start with "mock".
 */
let mockAlert: { id: string; title: string } | null = null;
jest.mock('../../core/backend/backendClient', () => {
  // Every call returns the proxy again, so any chain of filters works until `maybeSingle` answers.
  const query: object = new Proxy(
    {},
    { get: (_, name) => (name === 'maybeSingle' ? async () => ({ data: mockAlert }) : () => query) },
  );
  return { backendClient: query };
});
jest.mock('../../core/backend/useRowChanges', () => ({ useRowChanges() {} }));
jest.mock('../session/useAuth', () => ({
  useAuth: () => ({ user: { id: 'lebo' }, profile: { location: 'Soweto' }, loading: false }),
}));

test('shows an alert that arrived while the app was locked', async () => {
  mockAlert = { id: 'old', title: 'Road closed' };
  const before = await renderInApp(<NewSafetyAlert />);
  expect(screen.queryByText(/Road closed/)).toBeNull();
  before.unmount();
  // The module still remembers 'old' for Soweto after the unmount, so 'new' differs and is shown.
  mockAlert = { id: 'new', title: 'Fire at the yard' };
  await renderInApp(<NewSafetyAlert />);
  expect(screen.getByText(/Fire at the yard/)).toBeTruthy();
});
