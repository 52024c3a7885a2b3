/*
 * Covers the SOS helpers: the message text, phone numbers, links, and which app or call is tried.
 * Functions that open an address are mocked, so the tests set their outcome and can read the
 * addresses passed to them.
 */
import * as addresses from '../../core/text/openUrl';
import {
  buildSosMessage,
  callPhone,
  normalizePhone,
  openSosMessage,
  smsLink,
  toStoredPhone,
  whatsappLink,
} from './sos';

jest.mock('../../core/text/openUrl');
// Keeps the real settings apart from the messenger address, which whatsappLink takes as its
// default.
jest.mock('../../core/settings/settings', () => ({
  ...jest.requireActual('../../core/settings/settings'),
  MESSENGER_URL: 'https://chat.example',
}));

// A position needs two finite numbers: NaN drops the whole line, while latitude 0 counts as a real
// place.
test.each([
  [{}, '🆘 I need help.\nSent from Dav Orozo.'],
  [{ fromName: 'lebo', lat: -26.2, lon: Number.NaN }, '🆘 lebo needs help.\nSent from Dav Orozo.'],
  [
    { fromName: 'lebo', lat: 0, lon: 28.05 },
    '🆘 lebo needs help.\n📍 My location: https://maps.google.com?q=0,28.05\nSent from Dav Orozo.',
  ],
  [
    { lat: -26.2, lon: 28.05, offKm: 0.42 },
    '🆘 I need help.\n📍 My location: https://maps.google.com?q=-26.2,28.05 (give or take 0.4\u00a0km)\nSent from Dav Orozo.',
  ],
])('builds the SOS message from %j', (sender, text) => expect(buildSosMessage(sender)).toBe(text));

// The prefix 00 is replaced before a single leading 0, so 0044 becomes +44 instead of getting +27
// in front. A bracketed (0) is removed, but a bare 0 after +27 makes the number invalid.
test.each([
  ['082 123 4567', '+27821234567'],
  ['(082) 123-4567', '+27821234567'],
  ['27821234567', '+27821234567'],
  ['+27 (0)82 123 4567', '+27821234567'],
  ['0044 20 7946 0958', '+442079460958'],
  ['+1 (212) 555-0100', '+12125550100'],
  ['082 123', null],
  ['+27 082 123 4567', null],
  ['mother', null],
])('normalizes the phone number %s to %s', (text, expected) => expect(toStoredPhone(text)).toBe(expected));

test('encodes the message in links and rejects missing numbers', () => {
  // Only a leading plus survives; the later one is dropped with the spaces.
  expect(normalizePhone(' +27 82+1 ')).toBe('+27821');
  expect(smsLink('+27821', 'a\nb & c')).toBe('sms:+27821?&body=a%0Ab%20%26%20c');
  expect(whatsappLink('+27821', 'a?', 'https://chat.example')).toBe('https://chat.example/27821?text=a%3F');
  // Input without digits gives null instead of a link without a number, and so does an empty
  // messenger address.
  expect([
    smsLink('x'),
    whatsappLink('+', '', 'https://chat.example'),
    whatsappLink('+27821', 'a', ''),
  ]).toEqual([null, null, null]);
});

// Opening the call fails in both cases, so the result rests on canOpenUrl alone; its rejection
// counts as false.
test.each([
  ['whose user cancelled the call', async () => true, true],
  ['that cannot make calls', () => Promise.reject(new Error('Unable to open URL')), false],
])('reports whether a call was possible on an iPhone %s', async (_, canOpen, expected) => {
  jest.mocked(addresses.openUrl).mockRejectedValue(new Error('Unable to open URL'));
  jest.mocked(addresses.canOpenUrl).mockImplementation(canOpen);
  expect(await callPhone('+27821234567')).toBe(expected);
});

test('sends an SOS as a text message on request', async () => {
  // The reset drops the rejection set by the earlier test and its recorded calls, which would
  // otherwise show up in the list compared below.
  const openAddress = jest.mocked(addresses.openUrl).mockReset().mockResolvedValue();
  expect([await openSosMessage('+27821', 'help'), await openSosMessage('+27821', 'help', 'text')]).toEqual([
    'chat',
    'text',
  ]);
  expect(openAddress.mock.calls.flat()).toEqual([
    'https://chat.example/27821?text=help',
    'sms:+27821?&body=help',
  ]);
});
