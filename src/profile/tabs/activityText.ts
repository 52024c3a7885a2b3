/** What others did, by the names under which it is stored: its icon and its words before the event's title. */
const ACTION_TEXTS: Record<string, [icon: string, words: string]> = {
  rsvp_going: ['calendar', 'is going to'],
  vibe_sent: ['zap', 'vibed'],
  new_event: ['calendar', 'posted'],
  new_reel: ['film', 'shared a new reel'],
  check_in: ['map-pin', 'touched down at'],
};

interface ActivityFields {
  action_type: string;
  actor_username: string | null;
  target_title: string | null;
}

/** One line of the activity; a deed that is not known here is told by its target alone. */
export function activityText({ action_type, actor_username, target_title }: ActivityFields) {
  const [icon, actionText] = ACTION_TEXTS[action_type] ?? ['bell', ''];
  const name = actor_username ? `@${actor_username}` : 'Someone';
  const text = actionText ? [name, actionText, target_title] : [name, target_title && `· ${target_title}`];
  return { icon, text: text.filter(Boolean).join(' ') };
}
