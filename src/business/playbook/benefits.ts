/**
 * Supplies the benefits view of the playbook, where each group becomes a heading with its lines
 * below, in the order given here. A group is a tuple, name first and lines second, because the tab
 * unpacks it by position. The name serves as React key and as the spoken label of the list, so two
 * groups must not share one; a line is a key too and must be unique within its group. Lines are
 * shown as they stand, without the emoji removal that tips get. The readonly types stop callers
 * from changing the shared arrays at compile time.
 */
export const BENEFIT_GROUPS: readonly (readonly [group: string, lines: readonly string[]])[] = [
  [
    'Visibility & Discovery',
    [
      'A Storefront that is open while you sleep.',
      'Your Zuzez appear in the feeds of people nearby.',
      'The Rovor map leads people to your door.',
      'Attendance that is checked at the venue, not claimed.',
      'Promos for the city you work in.',
      'Promos for people who like what you do.',
      'Promos for the age group you serve.',
      "Your guests' galleries show what it is really like.",
      'A busy night trends, and more people see it.',
      'People see which of their crew are going.',
    ],
  ],
  [
    'Sales & Bookings',
    [
      'Your Yolv shows the price of each tier.',
      'Ticket links and RSVPs are one tap away.',
      'Your Storefront shows what you offer, and for how much.',
      'A promo can run for a single night, with its own first and last day.',
      'People who need help for pay post gigs, and you can take them.',
      'The Network tab is where you ask to work with others.',
      'One offer before, one during and one after the same Yolv.',
      'What you sell is yours: the app takes no cut.',
      'Questions and requests reach you directly.',
    ],
  ],
  [
    'Audience & Insight',
    [
      'The Crowd shows who you can reach.',
      'Reads shows who really came.',
      'Stacks keeps your budgets in one place.',
      'You see your busiest night, and who came to each Yolv in numbers.',
      'You see how many of your guests come back.',
      'You compare your promos side by side.',
      'You know your superfans.',
      'You see how many of those who said yes were there.',
    ],
  ],
  [
    'Trust & Brand',
    [
      'A verified badge shows that it is really you.',
      'Reviews come from people who booked you.',
      'Regular posts help people remember you.',
      'Stories show how the work is done.',
      'Clubs and awards show what you have done for others.',
      'A complete profile and the person who invited you build trust.',
    ],
  ],
  [
    'Cost & Growth',
    [
      'No platform cut on what you earn.',
      'Your invitation link brings people who know you.',
      'Partners in the Network tell their crowd about you.',
      'One profile for phone and web.',
    ],
  ],
];
