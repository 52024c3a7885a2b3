/**
 * Holds the fixed choices and sample texts for a sign-up form: email domains, example entries, and
 * interests that each pair a label with an icon name. Nothing here computes or changes anything at
 * runtime.
 */
export const EMAIL_DOMAINS = ['gmail.com', 'outlook.com', 'icloud.com', 'yahoo.com'];

export const FIELD_EXAMPLES = { username: '@lebo', name: 'Lebo Mokoena', email: 'lebo@example.com' };

export const INTERESTS = [
  { label: 'Music', icon: 'music' },
  { label: 'Art', icon: 'palette' },
  { label: 'Sports', icon: 'soccer' },
  { label: 'Tech', icon: 'laptop' },
  { label: 'Food', icon: 'silverware-fork-knife' },
  { label: 'Fashion', icon: 'hanger' },
  { label: 'Dance', icon: 'dance-ballroom' },
  { label: 'Film', icon: 'movie-open' },
  { label: 'Gaming', icon: 'gamepad-variant' },
  { label: 'Travel', icon: 'airplane' },
  { label: 'Fitness', icon: 'arm-flex' },
  { label: 'Nature', icon: 'leaf' },
];
