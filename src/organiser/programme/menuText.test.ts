/*
 * Tests the way from menu text to dishes and back, and the merge of two users' edits. The merge
 * cases compare three versions: the menu as opened, the text typed here and the menu as stored
 * now.
 */
import { menuText, mergeMenu, parseMenu } from './menuText';

// Only a leading R lets a price contain spaced thousands: "R1 250" is 1250, but "Wings 6 120"
// gives the name "Wings 6" and the price 120. "330ml" doesn't end in a number, so it stays part of
// the name.
test.each([
  ['Kota R45', 'Kota', 45, true],
  ['Kota 45', 'Kota', 45, true],
  ['Ribs – R1 250', 'Ribs', 1250, true],
  ['Table R1 200,50', 'Table', 1200.5, true],
  ['6 wings, 59,90', '6 wings', 59.9, true],
  ['Wings 6 120', 'Wings 6', 120, true],
  ['Coke 330ml', 'Coke 330ml', undefined, true],
  ['Kota R45, sold out', 'Kota', 45, false],
  ['Kota (Sold out)', 'Kota', undefined, false],
])('parses the menu line "%s"', (line, name, price, available) => {
  // The blank lines and outer spaces check that lines are trimmed and empty ones skipped.
  expect(parseMenu(`\n ${line} \n`, null)).toEqual([{ id: expect.any(String), name, price, available }]);
});

test('keeps fields that the menu text omits and unchanged dishes', () => {
  const storedMenu = [
    { id: '1', name: 'Kota', description: 'With chips', price: 45, available: true },
    { id: '2', name: 'Fish', price: 'by weight' },
    { id: '3', name: 'Pap', price: '20', available: false },
  ];
  const text = menuText(storedMenu);
  expect(text).toBe('Kota R45\nFish by weight\nPap R20, sold out');
  expect(parseMenu(text, storedMenu)).toEqual(storedMenu);
  // Fish matches its stored line and comes back as it was. The Kota line differs, so it takes the
  // id and description of the stored Kota, then the typed price and availability. Pap has no line
  // and is dropped.
  expect(parseMenu('Fish by weight\nKota R50, sold out', storedMenu)).toEqual([
    storedMenu[1],
    { ...storedMenu[0], price: 50, available: false },
  ]);
});

/**
 * These dishes have no available field, which must count as available. Otherwise typing "Kota R50"
 * would also overwrite a sold-out mark set by the other user.
 */
const [kota, pap, chips] = [
  { id: '1', name: 'Kota', price: 45 },
  { id: '2', name: 'Pap', price: 20 },
  { id: '3', name: 'Chips', price: 25 },
];
// Every case starts from Kota and Pap as opened. A dish missing from the current menu returns only
// if it was changed here, and a dish deleted here stays deleted even if the other user repriced
// it. In the last case, the typed Chips and the stored Chips are joined by name, so they appear
// once.
test.each([
  ['added a dish', 'Kota R50\nPap R20', [kota, pap, chips], 'Kota R50\nPap R20\nChips R25'],
  [
    'marked a dish as sold out',
    'Kota R50\nPap R20',
    [{ ...kota, available: false }, pap],
    'Kota R50, sold out\nPap R20',
  ],
  ['removed a dish', 'Kota R50\nPap R20', [kota], 'Kota R50'],
  ['removed the dish that is edited here', 'Kota R50\nPap R20', [pap], 'Kota R50\nPap R20'],
  ['edited the dish that is removed here', 'Pap R20', [{ ...kota, price: 60 }, pap], 'Pap R20'],
  [
    'received this edit despite a lost response',
    'Kota\nPap R20\nChips R25',
    [kota, pap, chips],
    'Kota\nPap R20\nChips R25',
  ],
])('merges menu edits of two users: the other %s', (_, text, now, expectedText) =>
  expect(menuText(mergeMenu(text, [kota, pap], now))).toBe(expectedText),
);

// "Kota R30" matches the small one exactly, which leaves the large one for "Kota R50". No stored
// dish remains for "Kota R70", so it gets a new id.
test('keeps dishes with the same name apart when merging', () => {
  const small = { id: '1', name: 'Kota', price: 30, description: 'A quarter', available: true };
  const large = { id: '2', name: 'Kota', price: 45, description: 'A half', available: true };
  const now = [{ ...small, available: false }, large, { id: '4', name: 'Kota', price: 90 }];
  expect(mergeMenu('Kota R30\nKota R50\nKota R70', [small, large], now)).toEqual([
    now[0],
    { ...large, price: 50 },
    { id: expect.not.stringMatching(/^[12]$/), name: 'Kota', price: 70, available: true },
  ]);
  // Without a third typed Kota, the one added by the other user is kept at the end.
  expect(mergeMenu('Kota R30\nKota R50', [small, large], now)).toEqual([
    now[0],
    { ...large, price: 50 },
    now[2],
  ]);
});
