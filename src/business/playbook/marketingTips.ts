/** Splits a text into tips, one per line. Tips start with an emoji and may mention existing features only. */
const splitLines = (text: string) => text.trim().split('\n');

/**
 * The line breaks after the opening and before the closing backtick are cut by trim; without it
 * the list would have 22 entries, the first and last empty. A blank line in the middle would
 * survive as an empty tip. Each line is an emoji, one space and the text, with no indent, as the
 * test cuts at the first space.
 */
const NIGHTLIFE_TIPS = splitLines(`
📅 Post every Yolv at least five days ahead: people make their weekend plans on Tuesday.
🎯 Run a Mission in the PRE-YOLV phase, so that people see you while they choose where to begin.
🌙 Run a second Mission for POST-YOLV: people who leave a concert are still looking for a place to go.
🔁 Give your regular night its own weekday and post it as a weekly Yolv: it then appears by itself.
📸 Ask your guests to add photos to the Yolv's gallery: tomorrow's crowd looks at them first.
🎧 Tag your DJs and artists as guests of the Yolv, so that their followers find the night too.
🎟️ Set a capacity: a full night with a waitlist says more than any poster.
👑 Offer a VIP tier with a table in it, and write down exactly what comes with it.
🚪 Check people in with the door scanner: your Reads are only as true as your door.
📣 Post a Live Update when the headliner goes on: everybody with the page open sees it at once.
🗳️ Let the crowd vote in a poll on the next theme, and tell them who won.
🎶 Open song requests early in the night, and play the first one within the hour.
🚕 Remind people of the lifts on the Yolv's page: a safe way home brings them out.
📍 Touch Down at your own Yolv when doors open, so that people around see that the night has begun.
🕘 Write the real starting time of each act in the schedule: nobody likes to wait for doors.
💬 Answer questions in the event room before doors open: one answer is read by everybody.
🥇 Look up your superfans in Reads, and greet them by name at the door.
🤝 Share a night with a place nearby: add each other as co-hosts and bring two crowds together.
📖 Show tonight's set-up in a story before sunset, while people still decide.
🧾 Look at your attendance after each month, and give the quiet night a new idea or a rest.
`);

/**
 * Two rows of TIPS_BY_KEYWORDS lead here. The word 'juice' has a row of its own ahead of
 * nightlife, so that 'Juice Bar' gets these tips, and the other food keywords come after
 * nightlife.
 */
const FOOD_TIPS = splitLines(`
☀️ Post your braai day as a Yolv and Touch Down there, so that people nearby see that the fire is on.
🍖 Photograph today's plate in daylight and add it to your gallery before lunch.
🎯 Aim a Mission at people who like braai or your own cuisine: it reaches them on the pages of events.
🌃 Run a Mission for IN THE YOLV and POST-YOLV: hungry people leave every concert.
🪧 Put your menu and prices on your Storefront, and keep them the same as on your board.
📅 Post your Friday special as a weekly Yolv: regulars get used to it.
🎪 Ask organisers for a stall: your menu then appears on the Yolv's own page.
🔢 Keep your stall's number in your Mission's text, so that people find you in the crowd.
🧂 Say honestly what is halaal, vegetarian or hot: it is the first thing that groups ask.
❓ Ask your crowd one question a month: pap or rice, early or late, cash or card.
🥘 Write on your Storefront what your catering costs for 20, 50 and 100 people.
📖 Show the first pot of the day in a story; nobody can smell a price list.
⏰ Put your closing hour in your tagline: late eaters read nothing else.
💬 Answer messages before the lunch rush, with a price and a time.
📍 Say how to find you from the taxi rank or the main gate, not only the street's name.
🎂 Offer a table for birthdays, and ask the party to post its photos.
🏷️ Sell one dish well before you add ten: a short menu is faster and fresher.
🤝 Cook at a neighbour's music night, and let both of you post the same Yolv.
📊 Look at the week in Intel: buy more for the day that people tap most.
🗓️ Post something each day you are open, even if it is only what is left by four o'clock.
`);

/**
 * The broad keyword 'studio' brings types such as 'Yoga Studio' here. 'Tattoo Studio' would land
 * here as well if the style row at the top did not catch it first.
 */
const CREATIVE_TIPS = splitLines(`
🖼️ Add your best ten works to your gallery, and take out the rest.
📍 Touch Down at each venue you work at: your path shows where people have met your work.
🧾 Put your packages on your Storefront with a price from which they start.
🎬 Show how a piece is made in a story: people hire hands they have seen at work.
🏷️ Ask organisers to tag you as a guest of their Yolv, so that your name appears on the page.
🎯 Aim a Mission at people who open music or art events, not at everybody.
📅 Post your own show, open studio or listening evening as a Yolv.
💬 Answer a request within the day with a date, a price and one question.
🤝 Recommend two people whose work fits yours; they will send theirs to you.
🧰 List your service in the marketplace, and keep your price range honest.
⭐ Ask for a review right after the job, while they still smile at the pictures.
📸 Send an event's photos while it is still being talked about, and add some to its gallery.
🎧 Share one finished minute each week in place of an unfinished hour each month.
🪪 Use the same name, picture and tagline everywhere, so that people find you again.
❓ Ask your crowd which of two covers they would pick: it is research and a teaser in one.
📆 Keep two evenings a month free for work that you want to be asked for.
📝 Write down what a booking includes: hours, edits, travel and equipment.
🌍 Name the cities you travel to in your description.
📣 Run a small Mission in the week before a release, not after it.
📊 See in Missions & Promos which of your offers is tapped, and write the next one like it.
`);

/**
 * Reached from the first row for words that can stand beside 'studio' or 'artist' or contain
 * 'bar', and from a later row for the rest. 'Makeup Artist' shows the need: 'artist' belongs to
 * the creative row, which is searched before the later style row.
 */
const STYLE_TIPS = splitLines(`
👗 Add each new collection to your gallery on the day it hangs in the shop.
📏 Write sizes and what is left on your Storefront: it saves you twenty messages.
💇 Show before and after, with your customer's yes, in the same light.
🎯 Run a Mission in the PRE-YOLV phase: people dress up for something.
⚡ Give a flash sale a beginning and an end date, and keep to both.
📅 Post your pop-up as a Yolv, with the address and the parking.
🪞 Ask customers to wear your pieces to a Yolv, and to add the photo to its gallery.
🗓️ Tell people when the popular size is back: a restock is news.
💬 Keep three free slots for Friday, and say so in a story on Thursday.
🎓 Plan for matric dances, graduations and weddings two months ahead.
📍 Say where your chair or rail stands: which floor, which gate, which side of the street.
🧵 Show who sews, cuts or braids: people come back to a person.
🏷️ Put prices beside your styles: many people won't ask.
❓ Let your crowd choose the next colour in a question.
🤝 Share a rail or a Saturday with a brand that your customers wear already.
⭐ Ask happy customers for a review before they leave the mirror.
🎪 Take a stall at a market Yolv, and bring only what sells within ten minutes.
📸 Take one picture against the same wall each day: in a month it is your look.
🔁 Post often and little: one style a day beats thirty on Sunday.
📊 Look at which Mission was tapped most, and put that piece in the window.
`);

/**
 * Searched last, so a type with a word from an earlier row does not get here. 'Event Security'
 * does, because the nightlife row asks for the whole of 'event organiser' and not for 'event'
 * alone.
 */
const TRADE_TIPS = splitLines(`
📍 Name the areas you work in, and what a call-out costs beyond them.
💰 Keep your price range current: an old price is an argument at the gate.
🔧 Add a before and an after photo of each kind of job to your gallery.
⭐ Ask for a review when the water runs, the light burns or the gate closes again.
⏱️ Answer within the hour, even if it is only to say when you can come.
🧰 List your service in the marketplace, so that people can book you with a date.
🎯 Aim a Mission at the city you work in: a leak doesn't travel.
🚨 Say on your Storefront whether you come at night, and for how much.
📦 Offer a bundle: geyser and taps, paint and ceiling, wash and wax.
📝 Send a written quote with what is included, and what is not.
🎪 Offer organisers power, tents, security or cleaning: each Yolv needs somebody like you.
🪪 Write down your certificate or registration, with its number.
🕖 Say when you will arrive, and write when you are late: it is half of a good review.
🤝 Know a plumber, an electrician and a tiler; send each other what isn't yours.
📆 Remind customers of the yearly service before winter and before the rains.
🔋 Explain in two lines what you do about power cuts: everybody asks.
💬 Ask for a photo of the problem first, and bring the right part.
📣 Post a short tip a week: how to close the main valve, how to test a trip switch.
👋 Ask each happy customer to tell one neighbour, and to give your name.
📊 Look at the week in Intel, and be reachable on the day when most people tap.
`);

/**
 * The fallback when no keyword matches, and so not in TIPS_BY_KEYWORDS. An empty type ends here,
 * as do 'Confectionery' and 'Photo Booth Hire', so the lines must suit a business of any kind.
 */
const GENERAL_TIPS = splitLines(`
🪪 Fill in your tagline, phone and website: a complete profile looks open.
🏪 Publish your Storefront with three things: what you do, what it costs, where you are.
📸 Use your own photos: people recognise a place they have seen.
📅 Turn a good idea into a Yolv: a tasting, a workshop, a sale, a street clean-up.
🎯 Start with one small Mission for your own city, and check the results.
🌙 Use the Stage Playbook for a busy weekend: one offer for before, during and after.
🗣️ Write as you speak at the counter: short, warm and with a price.
⭐ Ask for reviews, and thank people for the bad ones too.
🔁 Post on the same two days each week: people learn when to look.
💬 Answer every message the same day, if only with “tomorrow at ten”.
👥 Invite your regulars to follow you with your invitation link.
📦 Sell two things that belong together as one.
🎁 Give something away at a Yolv, and let people come to the stall for it.
❓ Ask your crowd one question before you order a hundred of anything.
🤝 Work with one neighbour each month: two small crowds make a good one.
📍 Touch Down where your customers are: markets, matches, school fairs.
🕘 Keep your hours true on public holidays.
📣 Say what is new in the headline, and who you are below it.
📊 Read Intel on Monday, and change one thing for the weekend.
🤫 Never go quiet for a month: a single photo says that you are still there.
`);

/**
 * Order decides: the first row with a hit wins, even if later rows match as well. Keywords are
 * split at commas without trimming, so a space after a comma would become part of the word. They
 * must be lower case, since the type is lowered before the search. A trailing comma would add an
 * empty keyword, which every string contains, and its row would then take all types that reach it.
 */
const TIPS_BY_KEYWORDS: [tips: string[], keywords: string][] = [
  // Must be matched first: "barber" and "juice bar" contain "bar", a keyword of the nightlife tips.
  [STYLE_TIPS, 'barber,tattoo,makeup,piercing'],
  [FOOD_TIPS, 'juice'],
  [
    NIGHTLIFE_TIPS,
    'night club,tavern,bar,shisanyama,lounge,karaoke,comedy,jazz,after party,event organiser,music venue',
  ],
  [
    FOOD_TIPS,
    'restaurant,fast food,kota,braai,food truck,catering,bakery,butchery,spaza,bottle store,coffee,juice,ice cream,tuck shop',
  ],
  [
    CREATIVE_TIPS,
    'dj,artist,producer,studio,photography,videography,graphic,content creator,podcast,film,gallery,illustrator,animation',
  ],
  [
    STYLE_TIPS,
    'fashion,clothing,thrift,tailor,sneaker,barber,salon,nail,beauty,tattoo,makeup,skincare,piercing',
  ],
  [
    TRADE_TIPS,
    'electrician,plumber,builder,welder,painter,tiler,handyman,cleaning,pest,security,locksmith,gardener,pool',
  ],
];

/** Returns twenty marketing tips for a type of business. */
export function getMarketingTips(businessType: string | null | undefined = ''): readonly string[] {
  // The default covers undefined and ?? covers null, so both are searched as an empty text, which
  // contains none of the keywords.
  const type = (businessType ?? '').toLowerCase();
  // Matches parts of words, not only whole ones. 'Yoga Studio' becomes 'yoga studio', passes the
  // first style row, juice, nightlife and food without a hit, and stops at 'studio' in the
  // creative row. A short keyword such as 'bar' or 'dj' also hits inside a longer word, so check
  // new ones against the business types.
  const match = TIPS_BY_KEYWORDS.find(([, keywords]) =>
    keywords.split(',').some((keyword) => type.includes(keyword)),
  );
  // Hands out the shared array itself and not a copy: types of one row give the same reference,
  // which the tests compare with toBe. The readonly return type keeps callers from sorting or
  // changing it in place.
  return match?.[0] ?? GENERAL_TIPS;
}

const LEADING_EMOJI =
  /^(?:[\t-\r \u00a0\u1680\u2000-\u200a\u2028\u2029\u202f\u205f\u3000\ufeff\u2190-\u21ff\u2300-\u23ff\u2600-\u27bf\u2b00-\u2bff\u{1f000}-\u{1f7ff}\u{1f800}-\u{1faff}]|\ufe0f)+/u;

/**
 * The pattern is anchored and has no g flag, so at most one run goes, and emoji later in the text
 * stay. Null and undefined give an empty string, and so does a text made only of characters from
 * the set.
 */
export const stripLeadEmoji = (text: string | null | undefined) => (text ?? '').replace(LEADING_EMOJI, '');
