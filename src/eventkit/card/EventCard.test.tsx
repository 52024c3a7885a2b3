import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { addDays, localDay } from '../../core/time/time';
import { registerScreens } from '../../shell/screens';
import { addSlots, slot } from '../../shell/slots';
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
  answer: null,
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
])('"%s" asks for %s and nothing else', async (label, handler, expectedId) => {
  await show('me');
  await act(async () => fireEvent.press(screen.getByLabelText(label)));
  expect(asked.mock.calls).toEqual([[handler, expectedId]]);
});

test('the answer stands in place of the question, and nobody is asked once it is over', async () => {
  await show('me', {}, { answer: 'going' });
  expect(screen.queryByLabelText('RSVP')).toBeNull();
  await act(async () => fireEvent.press(screen.getByLabelText('Locked In: your answer')));
  expect(asked.mock.calls).toEqual([['onRsvpEvent', 'e1']]);
  screen.unmount();
  await show('me', { event_date: '2020-03-14' });
  expect(screen.queryByLabelText('RSVP')).toBeNull();
});

test.each<[string, Partial<CardEvent>]>([
  ['before and during the event', {}],
  ['after it', { event_date: '2020-03-14' }],
])('the host finds the organiser’s tools in place of "RSVP" %s', async (_, fields) => {
  await show('host', fields);
  expect(screen.queryByLabelText('RSVP')).toBeNull();
  await act(async () => fireEvent.press(screen.getByLabelText('Open the organiser’s tools')));
  expect(asked.mock.calls).toEqual([['onAdminEvent', 'e1']]);
});

test('a guest follows nobody', async () => {
  await show(null);
  expect(buttons()).not.toContain('Follow Sipho K');
});

test('only the author edits, and only what exists is offered', async () => {
  const ownerButtons = ['Edit this event', 'Open the organiser’s tools'];
  const { rerender } = await show('host');
  expect(buttons()).toEqual(expect.arrayContaining(ownerButtons));
  rerender(<EventCard {...handlers} {...marks} event={event} userId="me" />);
  expect(buttons()).not.toEqual(expect.arrayContaining([ownerButtons[0]]));
  expect(buttons()).not.toContain('View event gallery');
});

test('until an event that names no hour, days are counted and no hours', async () => {
  const inDays = (days: number) => ({ event_date: addDays(localDay(), days), event_time: null });
  const { rerender } = await show(null, inDays(3));
  screen.getByText(' · 3d');
  expect(screen.queryByText(/\dh\b/i)).toBeNull();
  rerender(<EventCard {...handlers} {...marks} event={{ ...event, ...inDays(0) }} userId={null} />);
  expect(screen.queryByText(/\d[hm]\b/i)).toBeNull();
});

test('what stands at its foot is there before one scrolls to it, also while nobody is at the event', async () => {
  const load = jest.fn(async () => ({ default: () => null }));
  addSlots({ eventCard: [slot({ key: 'there', label: 'There', load })] });
  await show('fan');
  await waitFor(() => expect(load).toHaveBeenCalled(), { timeout: 5000 });
  addSlots({ eventCard: [] });
});

test('shows a handle that differs from the name, beside a photo too', async () => {
  await show(null);
  expect([screen.queryByText('Sipho K'), screen.queryByText('@siphok')]).not.toContain(null);
});

test('a match takes the place of pictures and tour', async () => {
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

test('the first picture keeps its height in a card full of text', async () => {
  await renderInApp(
    <ColumnWidthContext value={360}>
      <EventCard {...handlers} {...marks} event={event} userId="me" fit={{ height: 360, picture: 168 }} />
    </ColumnWidthContext>,
  );
  let frame = screen.getByLabelText('Deep End, 14 Mar 2099, at The Yard').parent;
  while (frame && StyleSheet.flatten(frame.props.style)?.flexGrow !== 1) frame = frame.parent;
  // A `flexBasis` would hold in browsers alone: the card's height comes from its content.
  expect(StyleSheet.flatten(frame?.props.style)).toMatchObject({ minHeight: 168 });
});
