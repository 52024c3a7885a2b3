import { screen } from '@testing-library/react-native';
import type { CardEvent, CardHandlers } from '../../eventkit/card/props';
import { renderInApp } from '../../ui/testing';
import QuickActionsSheet from './QuickActionsSheet';

const event = { id: 'e1', title: 'Deep End', author_id: 'host' } as CardEvent;

test.each([
  ['a guest', null, 1],
  ['a member', 'me', 1],
  ['the host', 'host', 0],
])('offers "RSVP" to everybody but the host: %s', async (_, userId, count) => {
  await renderInApp(
    <QuickActionsSheet
      {...({} as CardHandlers)}
      event={event}
      userId={userId}
      isVibed={false}
      isSaved={false}
      userReaction={null}
      isRoute={false}
      onClose={() => {}}
    />,
  );
  expect(screen.queryAllByText('RSVP')).toHaveLength(count);
  screen.getByText('View Details');
});
