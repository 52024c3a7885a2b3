import { adSlotActive } from './adSlots';

const slots = {
  night: { enabled: true, label: '', hours: [20, 2] },
  day: { enabled: true, label: '', hours: [9, 17] },
  never: { enabled: true, label: '', hours: [5, 5] },
  off: { enabled: false, label: '' },
  always: { enabled: true, label: '' },
} as const;

test.each([
  ['night', [0, 1, 20, 21, 22, 23]],
  ['day', [9, 10, 11, 12, 13, 14, 15, 16]],
  ['never', []],
  ['off', []],
  ['toString', []],
  ['always', Array.from({ length: 24 }, (_, hour) => hour)],
])('slot "%s" is active at the hours %j', (slot, hours) => {
  const open = Array.from({ length: 24 }, (_, hour) => hour).filter((hour) =>
    adSlotActive(slot, new Date(Date.UTC(2027, 0, 8, hour - 2, 30)), slots),
  );
  expect(open).toEqual(hours);
});
