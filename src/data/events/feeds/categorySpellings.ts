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
  ...Object.fromEntries(
    // Keys that are their label in small letters, without what stands between the words.
    `Afro Juju,Neo-Soul,Deep House,Tech House,Afro House,UK Garage,Lo-Fi,Trip-Hop,Death Metal,Black Metal,Prog Metal,Post-Rock,Dream Pop,Synth-Pop,New Wave,K-Pop,J-Pop,C-Pop,World Music,Afro-Fusion,DJ Set,Live Band,Street Dance,Line Dance,Dance Workshop,Dance Battle,Rock Climbing,Trail Running,Ice Skating,Ice Hockey,Field Hockey,American Football,Beach Volleyball,Table Tennis,Kung Fu,Muay Thai,Sports Day,Tai Chi,Qi Gong,Mental Health,Street Food,Food Market,Food Festival,Cheese Tasting,Bubble Tea,Short Film,Musical Theatre,Art Walk,Digital Art,Glass Blowing,Fashion Show,Street Style,Nail Art,Web Dev,Mobile Dev,Tech Workshop,Tech Talks,Real Estate,Social Media,E-Commerce,Road Trip,Beach Trip,City Break,Board Games,Card Games,VR Gaming,Baby Shower,Story Time,Fun Fair,Family Day Out,Town Hall,Art Market,Book Fair,Car Show,Car Wash,Off-Road,Book Club`
      .split(',')
      .map((label) => [label.toLowerCase().replace(/\W/g, ''), label]),
  ),
};
