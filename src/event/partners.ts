import { AFFILIATE_LINKS } from '../core/settings/settings';

/** Referral codes by partner id, from a setting such as "howler=zuzez&uber=zuzez24". */
const referralCodes = new URLSearchParams(AFFILIATE_LINKS);

const partner = (id: string, param: string, ...hosts: string[]) => ({
  id,
  /** Query parameter for the referral code. */
  param,
  hosts,
  /** If empty, links to this partner stay unchanged. */
  refCode: referralCodes.get(id) ?? '',
});

/** Ticket sellers and ride-hailing services with a referral program. */
export const AFFILIATE_PARTNERS = [
  partner('quicket', 'ref', 'quicket.co.za'),
  partner('webtickets', 'ref', 'webtickets.co.za'),
  partner('howler', 'ref', 'howler.co.za'),
  partner('computicket', 'affiliate', 'computicket.com'),
  partner('bolt', 'referral', 'bolt.eu', 'taxify.eu'),
  partner('uber', 'promo', 'uber.com'),
];

const parseUrl = (link: string) => {
  try {
    return new URL(link);
  } catch {
    return null;
  }
};

function findPartner(link: string) {
  const [, typedHost = ''] = /^[a-z]+:\/\/([^/?#:]*)/i.exec(link) ?? [];
  const host = parseUrl(link)?.hostname ?? typedHost.toLowerCase();
  return AFFILIATE_PARTNERS.find(({ hosts }) =>
    hosts.some((partnerHost) => host === partnerHost || host.endsWith(`.${partnerHost}`)),
  );
}

/** Returns whether a link leads to a partner, with or without a referral code. */
export const isAffiliateLink = (link: unknown) => typeof link === 'string' && findPartner(link) !== undefined;

/** Adds the app's referral code to links to partners. Returns other links unchanged. */
export function affiliateUrl<T>(link: T): T | string {
  const { param, refCode } = (typeof link === 'string' && findPartner(link)) || {};
  if (typeof link !== 'string' || !param || !refCode) return link;
  const added = `${param}=${encodeURIComponent(refCode)}`;
  const url = parseUrl(link);
  if (!url) return link.includes(`${param}=`) ? link : `${link}${link.includes('?') ? '&' : '?'}${added}`;
  // Append the code as text: `searchParams.set` would re-encode the seller's existing query.
  if (!url.searchParams.has(param)) url.search = url.search ? `${url.search}&${added}` : added;
  return url.href;
}

export default { affiliateUrl, isAffiliateLink, AFFILIATE_PARTNERS };
