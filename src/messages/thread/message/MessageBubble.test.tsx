/*
 * Renders single messages through MessageRowView and finds them mainly by accessibility label, so
 * the tests also pin down what a screen reader hears. The helper show builds the row and wraps it
 * in a thread context made of mock functions, on which the tests then check the calls. Those mocks
 * are shared by the tests and cleared before each one. A test that shows a second message unmounts
 * the first, so that its queries can't match the old tree.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { transform } from '../../../core/text/writingStyles';
import type { Event } from '../../../data/records';
import { eventStore } from '../../../eventkit/eventStore';
import { renderInApp } from '../../../ui/testing';
import type { MessageRow } from '../list/messageRows';
import type { ThreadMessage } from '../thread';
import { MessageRowView } from './MessageRowView';
import { openTextLink } from './openTextLink';
import { ThreadContext, type ThreadContextValue } from './ThreadContext';

// Lets the link test read the address that would be opened, without opening it. Jest hoists this
// call above the imports, so MessageBubble gets the mock as well.
jest.mock('./openTextLink', () => ({ openTextLink: jest.fn() }));

/**
 * With satisfies the object is checked against the context type, yet its members keep their mock
 * types. There is no isRoom, so the rows show neither name nor picture of the writer.
 */
const scene = {
  me: 'me',
  isStranger: false,
  openMenu: jest.fn(),
  toggle: jest.fn(),
  openPhoto: jest.fn(),
  scrollToMessage: jest.fn(),
  retry: jest.fn(),
  returnToDraft: jest.fn(),
} satisfies ThreadContextValue;

/**
 * The given fields are spread last and override the defaults. Without a sender_id the message
 * comes from someone else, as 'naledi' differs from me; pass 'me' to get an own message.
 */
const show = (fields: Partial<ThreadMessage>, context: Partial<ThreadContextValue> = {}) => {
  const created_at = '2026-03-07T18:33:00Z';
  const message = { id: 'm', sender_id: 'naledi', message_type: 'text', created_at, ...fields };
  const row: MessageRow = {
    kind: 'message',
    key: 'm',
    message: message as ThreadMessage,
    writer: { name: 'naledi', writingStyle: 'bold' },
    quoted: [],
    isFirst: true,
    isLast: true,
  };
  return renderInApp(
    <ThreadContext value={{ ...scene, ...context }}>
      <MessageRowView row={row} />
    </ThreadContext>,
  );
};

// Resets the recorded calls only, so toHaveBeenCalledTimes(1) counts within one test.
beforeEach(jest.clearAllMocks);

// The writer's style is bold: the visible text consists of the transformed characters, while the
// label keeps the typed ones.
test('gives screen readers plain text instead of styled characters', async () => {
  await show({ body: 'See you' });
  expect(screen.getByText(transform('See you', 'bold'))).toBeTruthy();
  expect(screen.getByLabelText(/^naledi: See you, /)).toBeTruthy();
});

test('offers links and the menu as accessibility actions', async () => {
  await show({ body: 'Tickets: www.example.co.za/gig. Hurry!' });
  const bubble = screen.getByLabelText(/^naledi: Tickets/);
  // The order matters: the menu action comes first, then one action for each link in the text.
  const [menu, link] = bubble.props.accessibilityActions;
  expect([menu.label, link.label]).toEqual(['Message options', 'Open www.example.co.za/gig']);
  fireEvent(bubble, 'accessibilityAction', { nativeEvent: { actionName: link.name } });
  expect(openTextLink).toHaveBeenCalledWith('https://www.example.co.za/gig');
  expect(scene.openMenu).not.toHaveBeenCalled();
  fireEvent(bubble, 'accessibilityAction', { nativeEvent: { actionName: menu.name } });
  expect(scene.openMenu).toHaveBeenCalledTimes(1);
});

test('loads photos of strangers only after a tap', async () => {
  const photo = { id: 'p', message_type: 'image', media_url: 'https://a.example/p.jpg' };
  await show(photo, { isStranger: true });
  expect(JSON.stringify(screen.toJSON())).not.toContain('p.jpg');
  // The first tap only uncovers the photo. Opening it takes the second one, hence a single
  // openPhoto call.
  fireEvent.press(screen.getByLabelText(/covered/));
  fireEvent.press(screen.getByLabelText('Photo. Open it'));
  expect(scene.openPhoto).toHaveBeenCalledTimes(1);
  fireEvent(screen.getByLabelText('Photo. Open it'), 'longPress', {});
  expect(scene.openMenu).toHaveBeenCalledTimes(1);
  screen.unmount();
  // Uncovering is remembered by message id, beyond unmounting. The new id 'q' makes sure that this
  // photo shows because it is an own one, not because 'p' was uncovered before.
  await show({ ...photo, id: 'q', sender_id: 'me' }, { isStranger: true });
  expect(screen.getByLabelText('Photo. Open it')).toBeTruthy();
});

test('shows why a photo failed and resends it without picking again', async () => {
  const failed = { sending: 'failed', reason: 'No connection.' } as const;
  await show({ sender_id: 'me', message_type: 'image', localUri: 'file:///p.jpg', ...failed });
  expect(screen.getByText('No connection.')).toBeTruthy();
  fireEvent.press(screen.getByLabelText('Send again'));
  expect(scene.retry).toHaveBeenCalledWith('m');
  // The bubble still receives the hold, but a message with sending set opens no menu.
  fireEvent(screen.getByLabelText(/^You: Photo/), 'longPress', {});
  expect(scene.openMenu).not.toHaveBeenCalled();
});

test('shows a location without coordinates as text', async () => {
  const locationFields = { message_type: 'location', body: 'Shared location' };
  // Zero coordinates count as missing, so no map part may appear.
  await show({ ...locationFields, latitude: 0, longitude: 0 });
  expect(screen.queryByLabelText(/Tap to view/)).toBeNull();
  screen.unmount();
  await show({ ...locationFields, latitude: -26.2, longitude: 28 });
  expect(screen.getByLabelText(/Tap to view/)).toBeTruthy();
  // Beside the map the standard text would say the same twice, so it is left out.
  expect(screen.queryByLabelText('Shared location')).toBeNull();
  screen.unmount();
  // The position may be a few streets off, so the text must say so.
  await show({ ...locationFields, body: 'My location, give or take 0.4 km', latitude: -26.2, longitude: 28 });
  expect(screen.getByLabelText('My location, give or take 0.4 km')).toBeTruthy();
});

test.each([
  ['cancelled', 'CANCELLED'],
  // The label also tells screen reader users that the content was removed.
  ['deleted', 'REMOVED'],
])('labels a shared event that is %s', async (status, expectedLabel) => {
  // The status doubles as event id, which gives each case its own entry in the store. The date
  // lies far in the future, so the label comes from the status alone.
  eventStore.learn([{ id: status, title: 'Deep End', event_date: '2099-03-06', status } as Event]);
  await show({ body: 'Come!', event_id: status });
  expect(screen.getByLabelText(new RegExp(`^View Yolv, Deep End, .* · ${expectedLabel}`))).toBeTruthy();
});
