import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { openDoors, setDoors } from '../shell/doors';
import { knownDevice } from '../shell/session/knownDevice';
import HiddenByAge from './HiddenByAge';

beforeAll(() => setDoors({ signIn: async () => ({ default: () => null }) }));

const asked = async () => {
  openDoors.closeAll();
  fireEvent.press(screen.getByRole('button', { name: 'Show' }));
  await waitFor(() => expect(openDoors.get()).toHaveLength(1));
  return openDoors.get()[0];
};

test('a guest who never had an account makes one with a birthday, others sign in', async () => {
  render(<HiddenByAge soon="2 events tonight are 18+" isGuest />);
  expect(await asked()).toMatchObject({ name: 'signIn', props: { isNew: true, minAge: 18 } });
  knownDevice.remember();
  expect(await asked()).not.toMatchObject({ props: { isNew: true } });
});
