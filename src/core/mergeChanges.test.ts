import { mergeChanges } from './mergeChanges';

const start = { city: 'Durban', age: { from: '18', to: '40' }, phases: ['before'] };

test.each<[string, object, object, object]>([
  [
    'keeps changes of another device',
    { ...start, city: 'Soweto' },
    { phases: ['after'] },
    { city: 'Soweto', phases: ['after'] },
  ],
  [
    'merges nested fields',
    { ...start, age: { from: '21', to: '40' } },
    { age: { from: '18', to: '30' } },
    { age: { from: '21', to: '30' } },
  ],
  [
    'removes a removed key',
    { ...start, likes: ['braai'] },
    { city: undefined },
    { city: undefined, likes: ['braai'] },
  ],
  ['fills an empty column', {}, { city: 'Soweto' }, { city: 'Soweto', age: undefined, phases: undefined }],
])('mergeChanges %s', (_, stored, changes, expected) => {
  const form = JSON.parse(JSON.stringify({ ...start, ...changes }));
  expect(mergeChanges(stored, start, form)).toEqual({ ...stored, ...expected });
});
