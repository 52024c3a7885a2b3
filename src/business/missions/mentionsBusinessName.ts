interface MissionAdTexts {
  business_name: string;
  headline: string;
  subline: string;
}

/** Returns whether the texts of an ad contain the name of the business. */
export const mentionsBusinessName = ({ business_name, headline, subline }: MissionAdTexts) =>
  `${headline} ${subline}`.toLowerCase().includes(business_name.toLowerCase());
