interface Offer {
  business_name: string;
  headline: string;
  subline: string;
}

/** Whether an offer names its business in its own words. */
export const saysWho = ({ business_name, headline, subline }: Offer) =>
  `${headline} ${subline}`.toLowerCase().includes(business_name.toLowerCase());
