import { act, fireEvent, screen } from '@testing-library/react-native';
import { registerScreens, screenStack } from '../../shell/screens';
import type { FeedSlotProps } from '../../shell/slots';
import { renderInApp } from '../../ui/testing';
import type { FeedPeopleData } from '../feedPeople';
import BirthdaysStrip from './BirthdaysStrip';
import CrewNowStrip from './CrewNowStrip';
import CrewPlansStrip from './CrewPlansStrip';
import SuggestedFollows from './SuggestedFollows';

const face = (username: string) => ({ id: username, username, avatar_url: null });
const deed = { at: new Date().toISOString(), event_id: null, reel_id: null };
const nobody: FeedPeopleData = {
  stories: [],
  online: { count: 0, people: [] },
  out: { count: 0, people: [] },
  activity: [],
  unread: 0,
  has_hosted: false,
  moves: [],
  suggestions: [],
  birthdays: [],
};
const people: FeedPeopleData = {
  ...nobody,
  online: { count: 1, people: [face('naledi')] },
  out: {
    count: 7,
    people: [
      {
        ...face('sipho'),
        at: deed.at,
        event: { id: 'e1', title: 'Deep', venue_name: 'Old Foundry', address: null, city: 'Johannesburg' },
      },
      { ...face('kagiso'), at: deed.at, event: null },
    ],
  },
  activity: [
    { ...deed, id: '1', kind: 'rsvp', actor: face('thabo'), event_id: 'e2', title: 'Kasi Night' },
    { ...deed, id: '2', kind: 'reel', actor: face('priya'), reel_id: 'r1', title: null },
  ],
  unread: 12,
  moves: [
    {
      event: {
        id: 'e3',
        title: 'Jazz',
        event_date: '2027-03-13',
        address: '1 Main Rd',
        city: null,
        category: 'dating',
        categories: ['braai'],
      },
      going: 6,
      people: [face('thabo')],
    },
  ],
  suggestions: [
    {
      ...face('bongani'),
      display_name: 'Bongani',
      is_verified: false,
      bio: null,
      career_title: null,
      mutual_count: 1,
    },
  ],
  birthdays: [{ ...face('lerato'), display_name: null }],
};

const onOpenEventById = jest.fn();
const section = { userId: 'me', onOpenEventById } as unknown as FeedSlotProps;
const show = (feedPeople: FeedPeopleData | null, userId: string | null = 'me') => {
  const both = { section: { ...section, userId }, people: feedPeople };
  return renderInApp(
    <>
      <CrewNowStrip {...both} />
      <CrewPlansStrip {...both} />
      <SuggestedFollows {...both} />
      <BirthdaysStrip {...both} />
    </>,
  );
};
const opened = () => screenStack.get().map(({ props }) => (props as { userId: string }).userId);

beforeEach(() => {
  onOpenEventById.mockClear();
  registerScreens({ profile: async () => ({ default: () => null }) });
});
afterEach(() => act(async () => void screenStack.closeAll()));

test.each([
  ['sipho, at Old Foundry, Johannesburg', ['e1'], []],
  ['@thabo is going to Kasi Night, just now', ['e2'], []],
  ['@priya posted a reel, just now', [], ['priya']],
  ['Jazz, Sat, 13 Mar, 1 Main Rd, 6 people you follow are going', ['e3'], []],
  ['Open Bongani, 1 mutual', [], ['bongani']],
  ['Open @lerato', [], ['lerato']],
])('"%s" opens the event %j or the person %j', async (label, events, persons) => {
  await show(people);
  await act(async () => fireEvent.press(screen.getByLabelText(label)));
  expect([onOpenEventById.mock.calls.flat(), opened()]).toEqual([events, persons]);
});

test("labels the crew's plans with their own category", async () => {
  await show(people);
  screen.getByText('Braai');
});

test('shows complete counts, and people without an event as "out now"', async () => {
  await show(people);
  for (const text of ['7 of your crew are out right now', 'out now', '9+']) screen.getByText(text);
  screen.getByLabelText('1 mutual online');
});

test.each([
  ['there is no activity', nobody, 'me'],
  ['data is loading', null, 'me'],
  ['signed out', people, null],
])('renders no strips while %s', async (_, feedPeople, userId) => {
  await show(feedPeople, userId);
  expect(screen.queryAllByRole('button')).toEqual([]);
  expect(screen.queryAllByRole('header')).toEqual([]);
});
