// Written by `npm run db:types` from supabase/schemas/107_rated_terms.sql; changes made here are lost.

export const ADULT_TERMS = {
  "sexual": [
    "porn",
    "pornhub",
    "nsfw",
    "nude",
    "nudes",
    "naked",
    "sex tape",
    "onlyfans",
    "blowjob",
    "handjob",
    "cum",
    "orgasm",
    "masturbat",
    "dildo",
    "creampie",
    "gangbang",
    "escort",
    "hookup for sex"
  ],
  "hard_drugs": [
    "cocaine",
    "coke plug",
    "heroin",
    "meth",
    "crystal meth",
    "tik",
    "nyaope",
    "whoonga",
    "crack",
    "lsd",
    "mdma",
    "ecstasy pills",
    "ketamine",
    "fentanyl",
    "plug for drugs",
    "drug plug"
  ],
  "weapons_sale": [
    "gun for sale",
    "guns for sale",
    "buy a gun",
    "selling guns",
    "ammo for sale",
    "silencer"
  ],
  "graphic_violence": [
    "gore",
    "beheading",
    "snuff",
    "dead body",
    "mutilat"
  ],
  "hate": [
    "kill all",
    "gas the",
    "lynch"
  ]
};

export const TEEN_TERMS = {
  "alcohol": [
    "vodka",
    "whisky",
    "whiskey",
    "tequila",
    "shots shots",
    "getting drunk",
    "wasted tonight",
    "turn up drunk",
    "booze",
    "binge drink",
    "hennessy",
    "jagermeister",
    "jager bomb"
  ],
  "soft_drugs": [
    "weed",
    "zol",
    "blunt",
    "spliff",
    "ganja",
    "edibles",
    "high af",
    "stoned",
    "vape",
    "vaping",
    "hookah",
    "shisha",
    "hubbly"
  ],
  "mild_sexual": [
    "twerk",
    "thirst trap",
    "lap dance",
    "strip club",
    "sugar daddy",
    "sugar baby",
    "lingerie"
  ],
  "gambling": [
    "betway",
    "casino",
    "place your bets",
    "jackpot",
    "gamble",
    "betting odds"
  ],
  "strong_profanity": [
    "fuck",
    "motherfucker",
    "bitch",
    "asshole",
    "bullshit",
    "dickhead",
    "cunt",
    "wanker"
  ]
};

/** Phrases that contain a term, or form one with the next word: "Dress to kill. All ages welcome". */
export const HARMLESS_PHRASES = [
  "tik tok",
  "dress to kill",
  "dressed to kill",
  "crack of dawn",
  "cum laude",
  "police escort"
];
