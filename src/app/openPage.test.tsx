import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { storage } from '../core/store/storage';
import type { Event } from '../data/records';
import { CurrencyProvider } from '../device/CurrencyProvider';
import { useCurrency } from '../device/useCurrency';
import { BookingDetails } from '../economy/bookings/BookingDetails';
import { ServiceCard } from '../economy/market/ServiceCard';
import { TicketOptions } from '../event/sections/TicketOptions';
import { CardPicture } from '../eventkit/card/CardPicture';
import { EventCard } from '../eventkit/card/EventCard';
import { EventListRow } from '../eventkit/EventListRow';
import { GridTile } from '../feed/grid/GridTile';
import { ThreadHeader } from '../messages/conversation/ThreadHeader';
import { SharedEventCard } from '../messages/thread/message/SharedEventCard';
import HostPanel from '../organiser/activity/HostPanel';
import { Text } from '../ui/Text';
import { renderInApp } from '../ui/testing';

/* Screens that stay open while the time or the currency changes. The components are compiled as in production, where values that are read outside of hooks are memoized and wouldn't update. */

jest.mock('../shell/session/useAuth', () => ({ useAuth: () => ({ user: null }) }));
jest.mock('../eventkit/media/useLikedImages', () => ({
  useLikedImages: () => ({ likes: {}, toggle: async () => false }),
}));
jest.mock('../messages/thread/message/sharedEvents', () => ({
  useSharedEvent: () => ({ event: mockEvent, isLoading: false }),
}));

const mockEvent = {
  id: 'e1',
  title: 'Deep End',
  event_date: '2027-01-08',
  event_time: '18:00',
  end_time: '22:00',
  status: 'published',
  price: '{"general":"150","vip":"300"}',
  vibe_count: 2,
  author_id: 'host',
  category: 'music',
  profiles: { id: 'host', username: 'sipho', is_online: false, last_seen: '2027-01-08T19:00:00Z' },
} as unknown as Event;
const match = {
  ...mockEvent,
  match_card: {
    home: { name: 'Chiefs' },
    away: { name: 'Pirates' },
    status: 'live',
    home_score: 2,
    away_score: 1,
  },
};

/** Accepts incomplete props. The missing ones are handlers that these tests never call. */
const props = <T,>(partialProps: object) => partialProps as T;
const card = (event: Event) =>
  props<Parameters<typeof EventCard>[0]>({ event, userId: 'me', heartBurst: 0, onAuthRequired() {} });
/** Returns whether this exact text is visible, or read by a screen reader. */
const isShown = (text: string) =>
  screen.queryAllByText(text).length + screen.queryAllByLabelText(text).length > 0;

function Switch() {
  const { setCurrency } = useCurrency();
  return <Text onPress={() => setCurrency('USD')}>To dollars</Text>;
}

beforeEach(() => jest.useFakeTimers({ now: new Date('2027-01-08T21:01:00+02:00') }));
afterEach(() => jest.useRealTimers());

test.each<[string, () => ReactNode, during: string, afterwards: string]>([
  ['an event’s card', () => <EventCard {...card(mockEvent)} />, 'RSVP', 'PASSED / COMPLETED EVENT'],
  ['a saved event', () => <EventListRow event={mockEvent} />, 'On now', '08 Jan · PASSED'],
  [
    'an event in a message',
    () => <SharedEventCard evId="e1" onPress={() => {}} />,
    'Fri, 08 Jan · 18:00',
    'Fri, 08 Jan · PASSED',
  ],
  [
    'a match’s card',
    () => <CardPicture {...card(match)} width={300} isSideBySide={false} isFaded={false} />,
    'Match: Chiefs 2, Pirates 1, live',
    'Match: Chiefs 2, Pirates 1',
  ],
  [
    'the host’s panel',
    () => <HostPanel {...props({ event: mockEvent, rights: { isOrganiser: true } })} />,
    'Scan tickets',
    'See who came',
  ],
  [
    'a conversation',
    () => <ThreadHeader {...props({ thread: { partner: mockEvent.profiles }, onClose() {} })} />,
    'Online',
    'Offline',
  ],
  [
    'a booking',
    () => (
      <BookingDetails
        {...props({ job: { scheduled_at: 'tomorrow 9:00', created_at: '2027-01-08T18:00:00Z' } })}
      />
    ),
    'tomorrow 9:00',
    'tomorrow 9:00 (written on Fri, 08 Jan)',
  ],
])('updates %s that stays open overnight', async (_, render, during, afterwards) => {
  await renderInApp(render());
  expect([during, afterwards].map(isShown)).toEqual([true, false]);
  await act(async () => jest.advanceTimersByTime(13 * 3_600_000));
  expect([during, afterwards].map(isShown)).toEqual([false, true]);
});

test('shows all prices in a new currency, also after a restart', async () => {
  await storage.setJson('zuzez_fx_rates_v1', { base: 'ZAR', rates: { USD: 0.05 }, ts: Date.now() });
  const open = () =>
    renderInApp(
      <CurrencyProvider>
        <Switch />
        <EventCard {...card(mockEvent)} />
        <GridTile event={mockEvent} width={300} height={200} onSelectEvent={() => {}} />
        <SharedEventCard evId="e1" onPress={() => {}} />
        <TicketOptions {...props({ page: { event: mockEvent } })} />
        <ServiceCard {...props({ provider: { user_id: 'p', price_min: 150, price_max: 300 } })} />
      </CurrencyProvider>,
    );
  const prices = () => [...new Set(JSON.stringify(screen.toJSON()).match(/(R |\$)\d[\d.]*/g))].sort();
  const { unmount } = await open();
  expect(prices()).toEqual(['R 150', 'R 300']);
  await act(async () => fireEvent.press(screen.getByText('To dollars')));
  expect(prices()).toEqual(['$15', '$7.50']);
  unmount();
  await open();
  await act(async () => jest.advanceTimersByTime(1000));
  expect(prices()).toEqual(['$15', '$7.50']);
});
