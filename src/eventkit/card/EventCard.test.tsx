import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { addDays, localDay } from '../../core/time/time';
import { registerScreens } from '../../shell/screens';
import { addSlots, type SlotHosts, slot } from '../../shell/slots';
import { Button } from '../../ui/Button';
import { ColumnWidthContext } from '../../ui/Column';
import { renderInApp } from '../../ui/testing';
import { EventCard } from './EventCard';
import type { CardEvent, CardHandlers, CardState, CardViewerState } from './props';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: null }) }));

const event = {
  id: 'e1',
  title: 'Deep End',
  description: 'All night long',
  author_id: 'host',
  category: 'music',
  event_date: '2099-03-14',
  event_time: '20:00',
  venue_name: 'The Yard',
  price: '180',
  vibe_count: 7,
  profiles: { id: 'host', username: 'Sipho K', avatar_url: null, vibe_score: 0 },
} as CardEvent;

const marks: CardViewerState & CardState = {
  rsvp: null,
  isVibed: false,
  isSaved: false,
  userReaction: null,
  crewCount: 0,
  inTeam: false,
  isRoute: false,
  isFollowing: false,
  isHighlighted: false,
  flashColor: null,
  openSection: null,
  heartBurst: 0,
};

const asked = jest.fn();
const handlers = Object.fromEntries(
  [
    'onImageTap',
    'onBookmark',
    'onFollow',
    'onSelectEvent',
    'onVibe',
    'onToggleSection',
    'onToggleRoute',
    'onShare',
    'onRsvpEvent',
    'onReportTarget',
    'onEditEvent',
    'onAdminEvent',
    'onOpenRarozProfile',
    'onSetReactorsEvent',
    'onAuthRequired',
  ].map((name) => [
    name,
    (target?: { id?: string } | string) => asked(name, typeof target === 'object' ? target.id : target),
  ]),
) as unknown as CardHandlers;

const show = (
  userId: string | null,
  fields: Partial<CardEvent> = {},
  changed: Partial<CardViewerState> = {},
) =>
  renderInApp(
    <EventCard {...handlers} {...marks} {...changed} event={{ ...event, ...fields }} userId={userId} />,
  );

const buttons = () => screen.getAllByRole('button').map(({ props }) => props.accessibilityLabel);

beforeEach(() => {
  asked.mockClear();
  const load = async () => ({ default: () => null });
  registerScreens({ report: load, editEvent: load, eventTools: load });
});

test.each([
  ['Deep End, 14 Mar 2099, at The Yard', 'onImageTap', 'e1'],
  ['Bookmark event: Deep End', 'onBookmark', 'e1'],
  ['Open profile of Sipho K', 'onOpenRarozProfile', 'host'],
  ['Follow Sipho K', 'onFollow', 'host'],
  ['Deep End', 'onSelectEvent', 'e1'],
  ['Voru this event. 7 vibes', 'onVibe', 'e1'],
  ['React to this event', 'onToggleSection', 'e1'],
  ['Pin to your journey', 'onToggleRoute', 'e1'],
  ['Share event: Deep End', 'onShare', 'e1'],
  ['Report this event', 'onReportTarget', 'e1'],
  ['RSVP', 'onRsvpEvent', 'e1'],
])('"%s" only calls %s', async (label, handler, expectedId) => {
  await show('me');
  await act(async () => fireEvent.press(screen.getByLabelText(label)));
  expect(asked.mock.calls).toEqual([[handler, expectedId]]);
});

test('shows the RSVP in place of the button, and neither after the event', async () => {
  await show('me', {}, { rsvp: 'going' });
  expect(screen.queryByLabelText('RSVP')).toBeNull();
  await act(async () => fireEvent.press(screen.getByLabelText('Locked In: your answer')));
  expect(asked.mock.calls).toEqual([['onRsvpEvent', 'e1']]);
  screen.unmount();
  await show('me', { event_date: '2020-03-14' });
  expect(screen.queryByLabelText('RSVP')).toBeNull();
});

test.each<[string, Partial<CardEvent>]>([
  ['before and during the event', {}],
  ['after the event', { event_date: '2020-03-14' }],
])('shows the organiser’s tools instead of "RSVP" %s', async (_, fields) => {
  await show('host', fields);
  expect(screen.queryByLabelText('RSVP')).toBeNull();
  await act(async () => fireEvent.press(screen.getByLabelText('Open the organiser’s tools')));
  expect(asked.mock.calls).toEqual([['onAdminEvent', 'e1']]);
});

test('shows guests no follow button', async () => {
  await show(null);
  expect(buttons()).not.toContain('Follow Sipho K');
});

test('lets only the author edit, and hides unavailable actions', async () => {
  const ownerButtons = ['Edit this event', 'Open the organiser’s tools'];
  const { rerender } = await show('host');
  expect(buttons()).toEqual(expect.arrayContaining(ownerButtons));
  rerender(<EventCard {...handlers} {...marks} event={event} userId="me" />);
  expect(buttons()).not.toEqual(expect.arrayContaining([ownerButtons[0]]));
  expect(buttons()).not.toContain('View event gallery');
});

test('shows only days until an event without a start time', async () => {
  const inDays = (days: number) => ({ event_date: addDays(localDay(), days), event_time: null });
  const { rerender } = await show(null, inDays(3));
  screen.getByText(' · 3d');
  expect(screen.queryByText(/\dh\b/i)).toBeNull();
  rerender(<EventCard {...handlers} {...marks} event={{ ...event, ...inDays(0) }} userId={null} />);
  expect(screen.queryByText(/\d[hm]\b/i)).toBeNull();
});

test('preloads the sections at the bottom of the card', async () => {
  const load = jest.fn(async () => ({ default: () => null }));
  addSlots({ eventCard: [slot({ key: 'there', label: 'There', load })] });
  await show('fan');
  await waitFor(() => expect(load).toHaveBeenCalled(), { timeout: 5000 });
  addSlots({ eventCard: [] });
});

const Ratings = ({ onAuthRequired }: SlotHosts['eventCardSection']) => (
  <Button label="Rate it" onPress={onAuthRequired} />
);

test('keeps its place while a guest signs in from a section', async () => {
  addSlots({
    eventCardSection: [slot({ key: 'rate', label: 'Rating', load: async () => ({ default: Ratings }) })],
  });
  await renderInApp(<EventCard {...handlers} {...marks} openSection="rate" event={event} userId={null} />);
  await act(async () => fireEvent.press(await screen.findByText('Rate it')));
  expect(asked.mock.calls).toEqual([['onAuthRequired', 'e1']]);
  addSlots({ eventCardSection: [] });
});

test('shows a username that differs from the name, next to photos too', async () => {
  await show(null);
  expect([screen.queryByText('Sipho K'), screen.queryByText('@siphok')]).not.toContain(null);
});

test('shows the match instead of pictures and tour', async () => {
  const match_card = { home: { name: 'Stars' }, away: { name: 'Harbour' } };
  await show(null, {
    match_card,
    _isTourCard: true,
    _tourStopCount: 3,
    media: [{ url: 'a.jpg', type: 'image' }],
  });
  expect(screen.getByLabelText(/Upcoming match: Stars versus Harbour/)).toBeTruthy();
  expect(screen.queryByText(/TOUR/)).toBeNull();
  expect(screen.queryByLabelText('Like this image')).toBeNull();
});

test('keeps the height of the first picture in a card with much text', async () => {
  await renderInApp(
    <ColumnWidthContext value={360}>
      <EventCard
        {...handlers}
        {...marks}
        event={event}
        userId="me"
        cardSize={{ height: 360, picture: 168 }}
      />
    </ColumnWidthContext>,
  );
  let frame = screen.getByLabelText('Deep End, 14 Mar 2099, at The Yard').parent;
  while (frame && StyleSheet.flatten(frame.props.style)?.flexGrow !== 1) frame = frame.parent;
  // iOS and Android ignore `flexBasis` here, because the card's height depends on its content.
  expect(StyleSheet.flatten(frame?.props.style)).toMatchObject({ minHeight: 168 });
});
