import { crowdEnergyOf } from './crowdEnergy';

test.each([
  [0, 0, 'ARRIVING', 'primary'],
  [500, 0, 'BUILDING', 'primary'],
  [0, 100, 'ARRIVING', 'primary'],
  [40, 100, 'BUILDING', 'primary'],
  [41, 100, 'VIBING', 'primary'],
  [70, 100, 'VIBING', 'warning'],
  [85, 100, 'HYPE', 'warning'],
  [86, 100, 'HYPE', 'danger'],
  [90, 100, 'HYPE', 'danger'],
  [91, 100, 'PACKED', 'danger'],
  [120, 100, 'PACKED', 'danger'],
])('%i of %i guests: %s', (count, capacity, label, color) =>
  expect(crowdEnergyOf(count, capacity)).toMatchObject({ label, color }),
);
