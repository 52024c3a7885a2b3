interface MissionAdTexts {
  business_name: string;
  headline: string;
  subline: string;
}

/** Whether an offer names its business in its own words. */
export const mentionsBusinessName = ({ business_name, headline, subline }: MissionAdTexts) =>
  `${headline} ${subline}`.toLowerCase().includes(business_name.toLowerCase());
