import { act, renderHook } from '@testing-library/react-native';
import { useRead } from './useRead';

test('what could not be read is an error, never nothing, and takes nothing away', async () => {
  const waiting: ((answer: string[] | undefined) => void)[] = [];
  const read = () => new Promise<string[] | undefined>((resolve) => waiting.push(resolve));
  const { result, rerender } = renderHook(({ id }: { id: string }) => useRead(id, read), {
    initialProps: { id: 'a' },
  });
  const seen = () => [result.current.state, result.current.value];
  const answer = (at: number, value: string[] | undefined) => act(async () => waiting[at](value));

  expect(seen()).toEqual(['loading', undefined]);
  await answer(0, undefined);
  expect(seen()).toEqual(['error', undefined]);
  act(() => result.current.reload());
  await answer(1, ['Thandi']);
  expect(seen()).toEqual(['ready', ['Thandi']]);
  act(() => result.current.reload());
  expect(seen()).toEqual(['loading', ['Thandi']]);
  await answer(2, undefined);
  expect(seen()).toEqual(['error', ['Thandi']]);

  act(() => result.current.reload());
  rerender({ id: 'b' });
  expect(seen()).toEqual(['loading', undefined]);
  await answer(3, ['Somebody of a']);
  await answer(4, []);
  expect(seen()).toEqual(['ready', []]);
});
