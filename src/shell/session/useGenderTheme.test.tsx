import { renderHook } from '@testing-library/react-native';
import { useGenderTheme } from './useGenderTheme';

const mockChange = jest.fn();
let mockProfile: object | null;
jest.mock('./useAuth', () => ({ useAuth: () => ({ profile: mockProfile }) }));
jest.mock('../../theme', () => ({
  ...jest.requireActual('../../theme'),
  useTheme: () => ({ gender: 'male', changeTheme: mockChange, ready: true }),
}));

test('the colours change with the gender, not with signing in again', () => {
  const newcomer = { id: 'lebo', gender: null, theme_id: null };
  const { rerender } = renderHook(useGenderTheme);
  for (mockProfile of [newcomer, null, newcomer]) rerender({});
  expect(mockChange).not.toHaveBeenCalled();
  mockProfile = { ...newcomer, gender: 'Woman' };
  rerender({});
  expect(mockChange).toHaveBeenCalledWith('female', 0);
});
