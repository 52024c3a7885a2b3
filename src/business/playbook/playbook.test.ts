/*
 * Checks that business types reach the right list and that tips lose their emoji cleanly. The
 * lists themselves are not exported, so one plain type stands for each, and the other types are
 * compared with it by reference.
 */
import { BUSINESS_TYPES } from '../profile/businessTypes';
import { getMarketingTips, stripLeadEmoji } from './marketingTips';

const club = getMarketingTips('Night Club');
const food = getMarketingTips('Restaurant');
const style = getMarketingTips('Fashion Brand');
const creative = getMarketingTips('DJ / Artist');
const trades = getMarketingTips('Plumber');
const general = getMarketingTips('');

test.each([
  ['Juice Bar', food],
  ['Barber Shop', style],
  ['Tattoo Studio', style],
  ['Makeup Artist', style],
  ['Yoga Studio', creative],
  ['Event Security', trades],
  ['Confectionery', general],
  ['Photo Booth Hire', general],
  ['Shisanyama', club],
])('%s gets the tips for its type', (type, tips) => expect(getMarketingTips(type)).toBe(tips));

test('has twenty tips with an emoji for every business type', () => {
  // Several types share a list, and the Set keeps each array once by reference.
  for (const tips of new Set(BUSINESS_TYPES.map(getMarketingTips))) {
    expect(tips).toHaveLength(20);
    // The tip is in both pairs so that a failure shows which one it was; the expected text starts
    // after the first space.
    for (const tip of tips)
      expect([tip, stripLeadEmoji(tip)]).toEqual([tip, tip.slice(tip.indexOf(' ') + 1)]);
  }
});

test.each([
  ['🏷️ Sell one dish', 'Sell one dish'],
  ['20 ways', '20 ways'],
  [null, ''],
])('removes the leading emoji of %j: %j', (text, expected) => expect(stripLeadEmoji(text)).toBe(expected));
