/*
 * Presses the guest's button and checks that the sign-in door opens with a minimum age of 18.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { openDoors, setDoors } from '../shell/doors';
import HiddenByAge from './HiddenByAge';

// A door that draws nothing is enough, since only the list of open doors is read.
beforeAll(() => setDoors({ signIn: async () => ({ default: () => null }) }));

test('a guest who makes an account to see them is asked for the birthday', async () => {
  render(<HiddenByAge soon="2 events tonight are 18+" isGuest />);
  fireEvent.press(screen.getByRole('button', { name: 'Show' }));
  await waitFor(() => expect(openDoors.get()).toMatchObject([{ name: 'signIn', props: { minAge: 18 } }]));
});
