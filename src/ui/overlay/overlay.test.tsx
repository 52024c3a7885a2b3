import { act, fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import {
  DeviceEventEmitter,
  Dimensions,
  Keyboard,
  KeyboardAvoidingView,
  StyleSheet,
  View,
} from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { Button } from '../Button';
import { Text } from '../Text';
import { renderInApp } from '../testing';
import { backStack } from './backStack';
import { showConfirm, showMenu } from './prompts';
import { Sheet } from './Sheet';
import { SheetFrame } from './SheetFrame';

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  act(() => jest.runOnlyPendingTimers());
  jest.useRealTimers();
});

const later = (ms: number) => act(async () => void jest.advanceTimersByTime(ms));
const back = async () => {
  let handled = false;
  await act(async () => {
    handled = backStack.pop();
  });
  await later(300);
  return handled;
};
const dialogs = () =>
  screen
    .queryAllByLabelText(/^(First|Second)$/, { includeHiddenElements: true })
    .map((element) => element.props['aria-label'] ?? element.props.accessibilityLabel);

function Two() {
  const [first, setFirst] = useState(false);
  const [second, setSecond] = useState(false);
  return (
    <>
      <Sheet visible={second} onClose={() => setSecond(false)} title="Second" />
      <Sheet visible={first} onClose={() => setFirst(false)} title="First">
        <Button label="Open second" onPress={() => setSecond(true)} />
      </Sheet>
      <Button label="Open first" onPress={() => setFirst(true)} />
    </>
  );
}

test('back closes the newest sheet first', async () => {
  await renderInApp(<Two />);
  expect(backStack.pop()).toBe(false);
  await act(async () => fireEvent.press(screen.getByText('Open first')));
  await later(400);
  await act(async () => fireEvent.press(screen.getByText('Open second')));
  expect(dialogs()).toEqual(['First', 'Second']);

  await later(200);
  expect(backStack.pop()).toBe(true);
  await later(300);
  expect(dialogs()).toEqual(['First', 'Second']);

  expect(await back()).toBe(true);
  expect(dialogs()).toEqual(['First']);
  expect(await back()).toBe(true);
  expect(dialogs()).toEqual([]);
  expect(await back()).toBe(false);
});

function Writing({ onClose }: { onClose: () => void }) {
  const [text, setText] = useState('');
  return (
    <Sheet title="Report" isUnsaved={!!text} onClose={onClose}>
      <Button label="Type" onPress={() => setText('He followed us')} />
    </Sheet>
  );
}

test('asks each time before closing a sheet with unsaved input', async () => {
  const close = jest.fn();
  await renderInApp(<Writing onClose={close} />);
  await later(400);
  await act(async () => fireEvent.press(screen.getByText('Type')));
  for (const leave of [back, async () => fireEvent.press(screen.getByLabelText('Close'))]) {
    await act(async () => void (await leave()));
    await later(400);
    // Back closes the confirmation dialog, not the sheet below it.
    expect(await back()).toBe(true);
    expect(screen.queryByText('Discard', { includeHiddenElements: true })).toBeNull();
    await later(400);
  }
  expect(close).not.toHaveBeenCalled();
  expect(await back()).toBe(true);
  await later(400);
  await act(async () => fireEvent.press(screen.getByText('Discard')));
  expect(close).toHaveBeenCalledTimes(1);
});

test('opening a notification keeps a form with unsaved input and its page', async () => {
  const [page, close, next] = [jest.fn(), jest.fn(), jest.fn()];
  const remove = backStack.push(page);
  await renderInApp(<Writing onClose={close} />);
  await act(async () => fireEvent.press(screen.getByText('Type')));
  await act(async () => backStack.closeAll());
  backStack.push(next);
  await later(400);
  await act(async () => fireEvent.press(screen.getByText('Keep')));
  await back();
  expect([page, close, next].map((mock) => mock.mock.calls.length)).toEqual([0, 0, 1]);
  remove();
});

test('removes closed sheets from the stack, and handles errors of close functions', async () => {
  const remove = backStack.push(() => {});
  const fails = jest.fn(() => {
    throw new Error('closing failed');
  });
  backStack.push(fails);
  await later(300);
  expect(backStack.pop()).toBe(true);
  expect(fails).toHaveBeenCalledTimes(1);
  expect(backStack.size).toBe(1);
  remove();
  remove();
  expect(backStack.size).toBe(0);
});

test.each([
  ['the action button', () => fireEvent.press(screen.getByText('Delete')), true],
  ['cancel', () => fireEvent.press(screen.getByText('Cancel')), false],
  ['back', () => void backStack.pop(), false],
])('confirmation dialog closed by %s', async (_, respond, expected) => {
  await renderInApp(null);
  let answered: boolean | undefined;
  await act(async () => {
    void showConfirm({ title: 'Delete this echo?', action: 'Delete', danger: true }).then((yes) => {
      answered = yes;
    });
  });
  await later(400);
  expect(answered).toBeUndefined();
  await act(async () => respond());
  await later(300);
  expect(answered).toBe(expected);
  expect(screen.queryByText('Delete this echo?', { includeHiddenElements: true })).toBeNull();
});

test('a menu resolves to the selected key', async () => {
  await renderInApp(null);
  const onSelect = jest.fn();
  await act(async () => {
    void showMenu({ items: [{ key: 'copy', label: 'Copy text' }] }).then(onSelect);
  });
  await act(async () => fireEvent.press(screen.getByText('Copy text')));
  expect(onSelect).toHaveBeenCalledWith('copy');
});

function Broken(): never {
  throw new Error('No such day');
}

test('a crashed page without a header can still be closed', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const close = jest.fn();
  await renderInApp(
    <Sheet visible onClose={close} kind="full" header={null} label="Event">
      <Broken />
    </Sheet>,
  );
  await later(400);
  expect(screen.getByText('Event hit a snag')).toBeTruthy();
  fireEvent.press(screen.getByLabelText('Back'));
  expect(close).toHaveBeenCalled();
});

test('a tall sheet shrinks when the keyboard opens', async () => {
  await renderInApp(<Sheet visible onClose={() => {}} title="First" scroll={false} />);
  const { height, flexShrink } = StyleSheet.flatten(screen.getByLabelText('First').props.style);
  expect(height).toBeGreaterThan(500);
  expect(flexShrink).toBe(1);
});

test('opening a sheet closes the keyboard; re-rendering it doesn’t', async () => {
  const close = jest.spyOn(Keyboard, 'dismiss').mockImplementation(() => {});
  const form = (text: string) => (
    <Sheet visible onClose={() => {}} title="First">
      <Text>{text}</Text>
    </Sheet>
  );
  const view = await renderInApp(form(''));
  expect(close).toHaveBeenCalledTimes(1);
  view.rerender(form('Braai'));
  expect(close).toHaveBeenCalledTimes(1);
});

test('dialogs have no padding for the system navigation bar', async () => {
  const feet = ['bottom', 'dialog'] as const;
  await renderInApp(
    <SafeAreaInsetsContext value={{ top: 24, right: 0, bottom: 48, left: 0 }}>
      {feet.map((kind) => (
        <SheetFrame key={kind} kind={kind} onClose={() => {}} footer={<View testID={kind} />} />
      ))}
    </SafeAreaInsetsContext>,
  );
  const [sheet, dialog] = feet.map((kind) => {
    const footer = screen.getByTestId(kind, { includeHiddenElements: true }).parent?.parent;
    return StyleSheet.flatten(footer?.props.style).paddingBottom;
  });
  expect(sheet).toBeGreaterThan(48);
  expect(dialog).toBeLessThan(24);
});

test.each([
  // The keyboard covers most of the footer's padding for the system navigation bar.
  ['small', 640, 300 - 38],
  ['usual', 844, 300],
])('the keyboard of a %s phone leaves the expected space below a footer', async (_, height, expected) => {
  jest.spyOn(Dimensions, 'get').mockReturnValue({ width: 360, height, scale: 3, fontScale: 1 });
  await renderInApp(
    <SafeAreaInsetsContext value={{ top: 24, right: 0, bottom: 48, left: 0 }}>
      <SheetFrame onClose={() => {}} footer={<View />} />
    </SafeAreaInsetsContext>,
  );
  const keyboardView = screen.UNSAFE_getByType(KeyboardAvoidingView);
  const box = keyboardView.children[0] as typeof keyboardView;
  const layout = { x: 0, y: 0, width: 360, height };
  await act(async () => box.props.onLayout({ nativeEvent: { layout }, persist() {} }));
  const endCoordinates = { screenX: 0, screenY: height - 300, width: 360, height: 300 };
  for (const event of ['keyboardWillShow', 'keyboardWillChangeFrame', 'keyboardDidShow'])
    await act(async () =>
      DeviceEventEmitter.emit(event, { duration: 0, easing: 'keyboard', endCoordinates }),
    );
  expect(StyleSheet.flatten(box.props.style).paddingBottom).toBe(expected);
});
