import { setToastHandler } from '../../core/toast';
import { registerScreens, screenStack } from '../../shell/screens';
import { promptStore } from '../../ui/overlay/prompts';
import { promptForMissingBirthday, showRsvpRefusal } from './ageLimitPrompts';

afterEach(promptStore.cancelAll);

test.each([
  ['an adult', { birth_year: 1990 }, 0],
  ['a host without a birthday', { birth_date: null, birth_year: null }, 1],
  ['a host whose profile is loading', null, 0],
])('asks %s (%j) for the birthday %i times after posting an event', (_, host, count) => {
  void promptForMissingBirthday(host);
  expect(promptStore.get()).toHaveLength(count);
});

test('prompts for a missing birthday and shows other refusals as toasts', async () => {
  const toasts: string[] = [];
  setToastHandler((message) => void toasts.push(message));
  registerScreens({ birthday: async () => ({ default: () => null }) });
  showRsvpRefusal('Not possible with this person');
  expect([toasts, promptStore.get()]).toEqual([['Not possible with this person'], []]);
  showRsvpRefusal('Not possible with this person. Add your birthday on your profile first');
  const [question] = promptStore.get();
  if (question.type === 'confirm') question.respond(true);
  await new Promise((resolve) => setTimeout(resolve));
  expect(toasts).toHaveLength(1);
  expect(screenStack.get()).toMatchObject([{ name: 'birthday' }]);
  setToastHandler(null);
});
