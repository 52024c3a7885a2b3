/*
 * Presses the button as a signed-out user and checks that the sign-in screen opens with a minimum
 * age of 18.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { registerScreens, screenStack } from '../shell/screens';
import HiddenByAgeNotice from './HiddenByAgeNotice';

// The screen may be empty, because the test reads the stack and not what is drawn.
beforeAll(() => registerScreens({ signIn: async () => ({ default: () => null }) }));

test('asks guests for their birthday when they create an account', async () => {
  render(<HiddenByAgeNotice soon="2 events tonight are 18+" isSignedOut />);
  fireEvent.press(screen.getByRole('button', { name: 'Show' }));
  await waitFor(() => expect(screenStack.get()).toMatchObject([{ name: 'signIn', props: { minAge: 18 } }]));
});
