import { screen } from '@testing-library/react-native';
import type { Event } from '../data/records';
import { renderInApp } from '../ui/testing';
import { EventThumb } from './EventThumb';

test.each([
  ['the title if there is no image', {}, true],
  ['its image', { cover_url: 'https://a.example/p.png' }, false],
])('EventThumb shows %s', async (_, media, hasCover) => {
  await renderInApp(<EventThumb event={{ title: 'Rent Party', ...media } as Event} width={56} />);
  expect(!!screen.queryByText('Rent Party', { includeHiddenElements: true })).toBe(hasCover);
});
