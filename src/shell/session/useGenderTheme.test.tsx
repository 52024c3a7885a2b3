/*
 * Checks when a loaded profile changes the color group, with a mocked theme that stays on "male"
 * throughout.
 */
import { renderHook } from '@testing-library/react-native';
import { useGenderTheme } from './useGenderTheme';

/**
 * Jest moves the mock factories above this line and lets them use outer variables only if their
 * names start with "mock".
 */
const mockChange = jest.fn();
let mockProfile: object | null;
jest.mock('./useAuth', () => ({ useAuth: () => ({ profile: mockProfile }) }));
jest.mock('../../theme', () => ({
  ...jest.requireActual('../../theme'),
  useTheme: () => ({ gender: 'male', changeTheme: mockChange, ready: true }),
}));

test('changes the theme with the gender, not on a new sign-in', () => {
  const newcomer = { id: 'lebo', gender: null, theme_id: null };
  const { rerender } = renderHook(useGenderTheme);
  // The null is a sign-out between two sign-ins, which makes the second one count as first again.
  for (mockProfile of [newcomer, null, newcomer]) rerender({});
  expect(mockChange).not.toHaveBeenCalled();
  mockProfile = { ...newcomer, gender: 'Woman' };
  rerender({});
  expect(mockChange).toHaveBeenCalledWith('female', 0);
});

test('keeps Royal Obsidian, which is offered to everybody', () => {
  mockChange.mockClear();
  mockProfile = { id: 'zanele', gender: 'Woman', theme_id: 'royal_obsidian' };
  renderHook(useGenderTheme);
  expect(mockChange).not.toHaveBeenCalled();
});
