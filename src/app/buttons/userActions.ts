import { act, fireEvent, screen } from '@testing-library/react-native/pure';
import { StyleSheet } from 'react-native';
import type { ReactTestInstance } from 'react-test-renderer';
import { waitUntil } from '../../core/backend/testing';

const CONTROL_ROLES = /^(button|radio|checkbox|switch|tab|menuitem|link)$/;

const escapeRegExp = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
/** Matches labels that begin with this name, such as "Pings, 2 unread". */
const labelPattern = (name: string) => new RegExp(`^${escapeRegExp(name)}(?=$|[,:])`);
const prefixPattern = (text: string) => new RegExp(`^${escapeRegExp(text)}(?!\\w)`);

/** Returns whether taps reach the element. Overlays disable touches below them while they open or close. */
function isTouchable({ props, parent }: ReactTestInstance): boolean {
  const touch = props.pointerEvents ?? StyleSheet.flatten(props.style)?.pointerEvents;
  return touch !== 'none' && (!parent || (parent.props.pointerEvents !== 'box-only' && isTouchable(parent)));
}

const findControl = (name: string) =>
  screen.queryAllByRole(CONTROL_ROLES, { name: labelPattern(name), disabled: false }).find(isTouchable);

/** Returns whether a visible text or an accessibility label starts with these words. */
export const isVisible = (text: string) =>
  screen.queryAllByText(prefixPattern(text)).length + screen.queryAllByLabelText(prefixPattern(text)).length >
  0;

const textOf = (part: string | ReactTestInstance): string =>
  typeof part === 'string' ? part : part.children.map(textOf).join('');

const waitForResult = <T>(read: () => T, problem: string) =>
  waitUntil(read).catch(() => {
    throw new Error(`${problem}. There are: ${screen.queryAllByText(/\S/).map(textOf).join(' | ')}`);
  }) as Promise<NonNullable<T>>;

export const expectVisible = (text: string) =>
  waitForResult(() => isVisible(text), `"${text}" can't be seen`);
export const expectHidden = (text: string) =>
  waitForResult(() => !isVisible(text), `"${text}" can still be seen`);

/**
 * Taps controls by their labels, one after the other: "Block > Block". "hold You" is a long press. `taps` is
 * the number of taps before the next render.
 */
export async function tapThrough(path: string, taps = 1) {
  for (const step of path.split(' > ')) {
    const [, longPressLabel] = /^hold (.+)/.exec(step) ?? [];
    // Find and press in the same `act()`, because a re-render in between would swallow the press.
    const findAndPress = () =>
      act(async () => {
        const element = longPressLabel
          ? screen.queryAllByLabelText(labelPattern(longPressLabel)).at(0)
          : findControl(step);
        if (!element) return false;
        if (longPressLabel) fireEvent(element, 'longPress', { nativeEvent: {} });
        else for (let tap = 0; tap < taps; tap++) fireEvent.press(element);
        return true;
      });
    await waitForResult(findAndPress, `Nothing called "${step}" can be pressed`);
  }
}

export async function write(field: string, text: string) {
  const input = await waitForResult(
    () => screen.queryAllByLabelText(field).at(0),
    `There is no field "${field}"`,
  );
  await act(async () => fireEvent.changeText(input, text));
}

/** Closes the open toast, which would delay the next one. */
export const dismissToast = async () => findControl('Dismiss') && tapThrough('Dismiss');
