import { act, renderHook } from '@testing-library/react-native';
import { startTransition, useLayoutEffect } from 'react';
import { useFeedFilter } from '../useFeedFilter';
import { useFeedPages } from './useFeedPages';

jest.mock('./readPage', () => ({ readPage: () => new Promise(() => {}) }));

test('a pill that is pressed while a typed word still waits for its turn leaves the list at rest', () => {
  const given = { userId: null, isReady: true, interests: [], refreshKey: 0, keepsPlace: () => false };
  const { result } = renderHook(() => {
    const narrowing = useFeedFilter();
    const { filter } = narrowing;
    const { loadMore } = useFeedPages({ ...given, filter });
    // A list whose end is in view says so again whenever it gets other rows.
    useLayoutEffect(() => loadMore(), [filter]);
    return narrowing;
  });
  act(() => {
    startTransition(() => result.current.choose({ query: 'piano' }));
    result.current.choose({ category: 'music' });
  });
  expect(result.current.filter).toMatchObject({ query: 'piano', category: 'music' });
});
