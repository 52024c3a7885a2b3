import { screen } from '@testing-library/react-native';
import { renderInApp } from '../../ui/testing';
import type { EventPage } from '../useEventPage';
import { EntryPrice } from './EntryPrice';

test.each([
  ['going', 'VIP · Sat, 14 Mar · 20:00'],
  ['maybe', 'Maybe'],
  ['not_going', 'Not Going'],
])('shows users with a tier and the RSVP "%s" the text "%s"', async (rsvp, caption) => {
  const event = {
    event_date: '2026-03-14',
    event_time: '20:00',
    price: '50',
    rsvp_tiers: [{ id: 'vip', name: 'VIP', price: 300 }],
  };
  const page = {
    event,
    viewerStatus: { rsvp: rsvp, tier: 'vip' },
    isSoldOut: false,
  } as unknown as EventPage;
  await renderInApp(<EntryPrice page={page} />);
  expect(screen.getByText(caption)).toBeTruthy();
  expect(!!screen.queryByText('You’re in')).toBe(rsvp === 'going');
});
