/*
 * Checks when a missing birthday brings up a question and when a refusal stays a toast, reading
 * the shared `questions` and answering one as a user would.
 */
import { setTeller } from '../../core/tell';
import { openDoors, setDoors } from '../../shell/doors';
import { questions } from '../../ui/overlay/ask';
import { askForMissingBirthday, tellRefusal } from './tellTooYoung';

// A question left unanswered would otherwise count in the next case.
afterEach(questions.dropAll);

test.each([
  ['an adult', { birth_year: 1990 }, 0],
  ['somebody without a birthday', { birth_date: null, birth_year: null }, 1],
  ['somebody whose profile is not read yet', null, 0],
])('after posting an event, the birthday of %s: %j is asked for %i times', (_, host, count) => {
  // Not awaited, since it would wait for an answer; the question is asked before its first pause.
  void askForMissingBirthday(host);
  expect(questions.get()).toHaveLength(count);
});

test('a refusal that a missing birthday causes leads to it; others are toasts', async () => {
  const toasts: string[] = [];
  setTeller((message) => void toasts.push(message));
  setDoors({ findMe: async () => ({ default: () => null }) });
  tellRefusal('Not possible with this person');
  expect([toasts, questions.get()]).toEqual([['Not possible with this person'], []]);
  tellRefusal('Not possible with this person. Add your birthday on your profile first');
  const [question] = questions.get();
  if (question.as === 'confirm') question.answer(true);
  // `tellTooYoung` goes on only after its awaited answer, so the door opens a moment later.
  await new Promise((resolve) => setTimeout(resolve));
  expect(toasts).toHaveLength(1);
  expect(openDoors.get()).toMatchObject([{ name: 'findMe', props: { field: 'birthday' } }]);
  setTeller(null);
});
