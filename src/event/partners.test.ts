const SETTING = 'EXPO_PUBLIC_AFFILIATE_LINKS';

function partnersWith(setting: string): typeof import('./partners') {
  const before = process.env[SETTING];
  process.env[SETTING] = setting;
  let partners: unknown;
  jest.isolateModules(() => {
    partners = require('./partners');
  });
  if (before === undefined) delete process.env[SETTING];
  else process.env[SETTING] = before;
  return partners as typeof import('./partners');
}

const SELLER = 'https://www.quicket.co.za/events/12';

test.each([
  ['off', '', SELLER, SELLER],
  ['enabled without partner codes', 'true', SELLER, SELLER],
  ['link without a query', 'quicket=zu zez', SELLER, `${SELLER}?ref=zu%20zez`],
  ['link with a query', 'quicket=zuzez', `${SELLER}?a=b%20c#top`, `${SELLER}?a=b%20c&ref=zuzez#top`],
  ['link with another referral code', 'quicket=zuzez', `${SELLER}?ref=friend`, `${SELLER}?ref=friend`],
  ['partner without a code', 'quicket=zuzez', 'https://m.uber.com/ul', 'https://m.uber.com/ul'],
  [
    'partner with its own parameter',
    'uber=zuzez',
    'https://m.uber.com/ul',
    'https://m.uber.com/ul?promo=zuzez',
  ],
  ['a lookalike host', 'quicket=zuzez', 'https://notquicket.co.za/x', 'https://notquicket.co.za/x'],
  ['partner domain in the path', 'quicket=zuzez', 'https://x.io/quicket.co.za', 'https://x.io/quicket.co.za'],
  ['unreadable', 'quicket=zuzez', 'http://quicket.co.za:x/?a', 'http://quicket.co.za:x/?a&ref=zuzez'],
  ['no link', 'quicket=zuzez', null, null],
])('affiliateUrl: %s', (_, setting, link, expected) => {
  expect(partnersWith(setting).affiliateUrl(link)).toBe(expected);
});

test('recognizes partners without a referral code', () => {
  const { isAffiliateLink } = partnersWith('');
  expect([SELLER, 'https://example.org', undefined].map(isAffiliateLink)).toEqual([true, false, false]);
});
