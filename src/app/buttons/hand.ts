import { act, fireEvent, screen } from '@testing-library/react-native/pure';
import { StyleSheet } from 'react-native';
import type { ReactTestInstance } from 'react-test-renderer';
import { until } from '../../core/backend/testing';

const ROLES = /^(button|radio|checkbox|switch|tab|menuitem|link)$/;

const plain = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
/** Names often go on: "Pings, 2 unread". */
const called = (name: string) => new RegExp(`^${plain(name)}(?=$|[,:])`);
const beginning = (words: string) => new RegExp(`^${plain(words)}(?!\\w)`);

/** A layer that comes or goes lets nothing below it be touched: a finger waits for that. */
function canBeTouched({ props, parent }: ReactTestInstance): boolean {
  const touch = props.pointerEvents ?? StyleSheet.flatten(props.style)?.pointerEvents;
  return touch !== 'none' && (!parent || (parent.props.pointerEvents !== 'box-only' && canBeTouched(parent)));
}

const control = (name: string) =>
  screen.queryAllByRole(ROLES, { name: called(name), disabled: false }).find(canBeTouched);

/** Whether something begins with these words, to be read or heard. */
export const isInSight = (words: string) =>
  screen.queryAllByText(beginning(words)).length + screen.queryAllByLabelText(beginning(words)).length > 0;

const textOf = (part: string | ReactTestInstance): string =>
  typeof part === 'string' ? part : part.children.map(textOf).join('');

const soon = <T>(read: () => T, problem: string) =>
  until(read).catch(() => {
    throw new Error(`${problem}. There are: ${screen.queryAllByText(/\S/).map(textOf).join(' | ')}`);
  }) as Promise<NonNullable<T>>;

export const see = (words: string) => soon(() => isInSight(words), `"${words}" can't be seen`);
export const missing = (words: string) => soon(() => !isInSight(words), `"${words}" can still be seen`);

/**
 * Presses what has these names, one after the other: "Block > Block". "hold You" keeps a finger on it. Several taps come
 * before anything is drawn anew.
 */
export async function press(way: string, taps = 1) {
  for (const step of way.split(' > ')) {
    const [, held] = /^hold (.+)/.exec(step) ?? [];
    // Found and pressed in one go: what is drawn anew in between would swallow the press.
    const tryIt = () =>
      act(async () => {
        const thing = held ? screen.queryAllByLabelText(called(held)).at(0) : control(step);
        if (!thing) return false;
        if (held) fireEvent(thing, 'longPress', { nativeEvent: {} });
        else for (let tap = 0; tap < taps; tap++) fireEvent.press(thing);
        return true;
      });
    await soon(tryIt, `Nothing called "${step}" can be pressed`);
  }
}

export async function write(field: string, text: string) {
  const input = await soon(() => screen.queryAllByLabelText(field).at(0), `There is no field "${field}"`);
  await act(async () => fireEvent.changeText(input, text));
}

/** One toast keeps the next one waiting. */
export const readToast = async () => control('Dismiss') && press('Dismiss');
