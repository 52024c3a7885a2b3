/** Labels of categories whose key would be misread on an event's card. The other labels load with the pickers. */
export const KEY_SPELLINGS: Record<string, string> = {
  hiphop: 'Hip-Hop',
  rnb: 'R&B',
  dnb: 'Drum & Bass',
  nymetal: 'Nu-Metal',
  mma: 'MMA',
  ar_vr: 'AR / VR',
  naturalhai: 'Natural Hair',
  safaari: 'Safari',
  trekkings: 'Trekking',
  pr: 'PR & Media',
  clean_up: 'Clean-Up',
  pop_up: 'Pop-Up',
};
