/*
 * Renders FeedList inside the app wrapper with hand-made contexts and checks two things: a store
 * change redraws just the card it concerns, and a safety alert appears where no first card can
 * hold it. The mocked EventCard writes its event id to a shared array on each render, and the
 * first test reads that array after every change.
 */
import { act, screen } from '@testing-library/react-native';
import { View } from 'react-native';
import type { CardEvent } from '../eventkit/card/props';
import { eventStore } from '../eventkit/eventStore';
import { setSafetyAlert } from '../shell/safety/safetyAlert';
import { renderInApp } from '../ui/testing';
import { cardStateStore } from './cardStateStore';
import { FeedList } from './FeedList';
import { feedColumnLayoutOf } from './feedColumnLayout';
import { FeedContext, type FeedContextValue, StripsContext, type StripsContextValue } from './feedContext';
import { buildFeedRows } from './feedRows';
import type { FeedController } from './useFeed';
import type { FeedLayout } from './useFeedLayout';

const drawn: string[] = [];
jest.mock('../eventkit/card/EventCard', () => ({
  EventCard({ event }: { event: CardEvent }) {
    drawn.push(event.id);
    return null;
  },
}));

jest.mock('./topLineMessages', () => ({
  TOP_LINE_MESSAGES: [
    { key: 'safety', label: 'Safety alert', load: () => Promise.resolve(require('./SafetyAlertTopLine')) },
  ],
}));

/**
 * The contexts and the controller hold just the fields these tests need, hence the casts. A
 * component that starts to read another field gets undefined here.
 */
const space = feedColumnLayoutOf({ width: 390, height: 776 });
const shared = { userId: 'me', handlers: {}, space };
const feed = { filter: { mode: 'all' } };
const strips = {
  stripProps: { section: { userId: 'me' } },
  feed,
  isAtTop: true,
} as unknown as StripsContextValue;
/**
 * Passed twice below, as props of the list and as members of the controller's list.
 */
const handlers = { onScroll: () => {}, onReached: () => {}, loadMore: () => {} };

const list = (cards: CardEvent[], layout: FeedLayout = 'list') => (
  <StripsContext value={strips}>
    <FeedContext value={shared as unknown as FeedContextValue}>
      <FeedList
        ref={null}
        rows={buildFeedRows(cards, [], { isGrid: layout === 'grid' })}
        feed={{ shown: cards, userId: 'me', list: { busy: null, ...handlers } } as unknown as FeedController}
        layout={layout}
        space={space}
        keepsScrollPosition={false}
        header={<View />}
        empty={<View />}
        {...handlers}
      />
    </FeedContext>
  </StripsContext>
);

test('a vibe re-renders only its own card', async () => {
  const events = ['a', 'b', 'c'].map((id) => ({ id, vibe_count: 1 }) as CardEvent);
  eventStore.learn(events);
  await renderInApp(list(events));
  expect(new Set(drawn)).toEqual(new Set(['a', 'b', 'c']));
  // Empties the array in place, because the mock pushes to this same one, then applies the change
  // inside act so that its renders are done before the ids are read. The Set folds repeated
  // renders of a card into one id.
  const next = (change: () => void) => {
    drawn.length = 0;
    act(change);
    return [...new Set(drawn)];
  };
  // Three sources are tried in turn: the viewer's mark on b, a new count for c, and the open
  // section of a.
  expect(next(() => eventStore.mark('b', { isVibed: true }))).toEqual(['b']);
  expect(next(() => eventStore.learn([{ ...events[2], vibe_count: 2 }]))).toEqual(['c']);
  expect(next(() => cardStateStore.change('a', { openSection: 'react' }))).toEqual(['a']);
});

// In both cases the top line belongs to the list header: the grid starts with tiles, and the empty
// list isn't busy with a change.
test.each<[string, CardEvent[], FeedLayout]>([
  ['the grid', [{ id: 'a' } as CardEvent], 'grid'],
  ['a list without events', [], 'list'],
])('%s shows an existing safety alert', async (_, events, layout) => {
  eventStore.learn(events);
  setSafetyAlert({ alert: { id: 'fire', title: 'Fire at the yard' } as never, isNew: false });
  await renderInApp(list(events, layout));
  // Tests have no layout, so the height that would show the top line is missing.
  expect(await screen.findByText(/Fire at the yard/, { includeHiddenElements: true })).toBeTruthy();
});
