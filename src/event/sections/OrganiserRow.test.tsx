import { act, fireEvent, screen } from '@testing-library/react-native';
import { eventStore } from '../../eventkit/eventStore';
import { renderInApp } from '../../ui/testing';
import type { EventPage } from '../useEventPage';
import { OrganiserRow } from './OrganiserRow';

test.each([
  ['follows the host after signing in', false, 1],
  ['keeps following an already followed host', true, 0],
])('a guest who taps "Follow" %s', async (_, follows, taps) => {
  const follow = jest.fn();
  const pageOf = (userId: string | null) =>
    ({
      event: { id: 'jazz', author_id: 'sipho', profiles: { username: 'sipho' } },
      userId,
      rights: {},
      viewerStatus: { isFollowing: false },
      follow,
      refresh: async () => eventStore.learnFollow('sipho', follows),
    }) as unknown as EventPage;
  const { rerender } = await renderInApp(<OrganiserRow page={pageOf(null)} />);
  await fireEvent.press(screen.getByRole('button', { name: 'Follow sipho' }));
  expect(follow).toHaveBeenCalledTimes(1);
  follow.mockClear();
  await act(async () => rerender(<OrganiserRow page={pageOf('thandi')} />));
  expect(follow).toHaveBeenCalledTimes(taps);
});
