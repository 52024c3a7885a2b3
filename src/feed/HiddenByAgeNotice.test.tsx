import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { registerScreens, screenStack } from '../shell/screens';
import HiddenByAgeNotice from './HiddenByAgeNotice';

beforeAll(() => registerScreens({ signIn: async () => ({ default: () => null }) }));

test('a guest who makes an account to see them is asked for the birthday', async () => {
  render(<HiddenByAgeNotice soon="2 events tonight are 18+" isGuest />);
  fireEvent.press(screen.getByRole('button', { name: 'Show' }));
  await waitFor(() => expect(screenStack.get()).toMatchObject([{ name: 'signIn', props: { minAge: 18 } }]));
});
