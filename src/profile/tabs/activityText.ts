/** Icon and verb of each stored action type. */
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

/** Returns icon and text of an activity. Unknown types show only the target. */
export function activityText({ action_type, actor_username, target_title }: ActivityFields) {
  const [icon, actionText] = ACTION_TEXTS[action_type] ?? ['bell', ''];
  const name = actor_username ? `@${actor_username}` : 'Someone';
  const text = actionText ? [name, actionText, target_title] : [name, target_title && `· ${target_title}`];
  return { icon, text: text.filter(Boolean).join(' ') };
}
