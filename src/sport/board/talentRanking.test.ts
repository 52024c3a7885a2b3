import type { TopPlayer } from '../../data/sport/talentEngine';
import { filterByName, metricValue, otherMetricTexts, playerSummary, podiumSize } from './talentRanking';

const row = (fields: object) =>
  ({
    known_as: null,
    full_name: 'Somebody',
    current_club_name: null,
    age: null,
    ...fields,
  }) as unknown as TopPlayer;

test('shows a player’s metrics and summary', () => {
  const star = row({ career_rating: 7.46, career_events: 3, follower_count: 0, known_as: 'Kat' });
  expect(metricValue(star, 'rating')).toBe(7.5);
  expect(metricValue(star, 'awards')).toBe(0);
  expect(otherMetricTexts(star, 'events')).toEqual(['7.5 RTG']);
  expect(otherMetricTexts(star, 'rating')).toEqual(['3 EVT']);
  expect(playerSummary(row({}))).toBe('No club yet');
  expect(playerSummary(row({ age: 0, primary_position: 'DJ', region: 'Soweto' }))).toBe('DJ · 0y · Soweto');
});

test('searching by name or club hides the podium', () => {
  const rows = [
    row({ known_as: 'Kat' }),
    row({ current_club_name: 'Katlehong FC' }),
    row({ full_name: 'Aya' }),
  ];
  expect(filterByName(rows, ' KAT ')).toEqual(rows.slice(0, 2));
  expect(filterByName(rows, ' ')).toEqual(rows);
  expect([podiumSize(rows, ''), podiumSize(rows, 'a'), podiumSize(rows.slice(1), '')]).toEqual([3, 0, 0]);
});
