import { timeAgo } from '../../core/time/ago';
import { type HostActivityItem, isRecentActivity } from '../../data/events/hostActivity';
import { ReportButton } from '../../eventkit/ReportButton';
import { openProfile } from '../../shell/screens';
import { SPACING } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { type ActivityIcon, hostActivityText } from './hostActivityText';

interface ActivityRowProps {
  activity: HostActivityItem;
  typeIcon: ActivityIcon;
  isAtEvent: boolean;
  /** Shows the full text. */
  showsFullText: boolean;
  now: Date;
}

/** An activity with its time; a tap opens the person's profile, unless they are in ghost mode. */
export function ActivityRow({ activity, typeIcon, isAtEvent, showsFullText, now }: ActivityRowProps) {
  const { person, created_at } = activity;
  const name = person?.username ?? 'Someone';
  const hasProfile = person?.identity_mode === 'public';
  // Limited to reviews, because other texts can be reported where they were posted.
  const canReport = isAtEvent && activity.kind === 'rating' && !!activity.words;
  return (
    <PersonRow
      avatar={{ name, url: person?.avatar_url, size: isAtEvent ? 40 : 46, badge: typeIcon }}
      title={hasProfile ? `@${name}` : name}
      caption={hostActivityText(activity, isAtEvent, showsFullText)}
      captionLines={showsFullText ? 0 : 2}
      time={timeAgo(created_at, now.getTime())}
      unread={isRecentActivity(activity, now.getTime())}
      isHighlighted
      inset={SPACING.lg}
      end={canReport && <ReportButton kind="review" id={activity.id} subject={`review by ${name}`} />}
      onPress={hasProfile ? () => openProfile(person.id, person) : undefined}
      style={[!hasProfile && { paddingHorizontal: SPACING.lg }, canReport && { paddingRight: SPACING.sm }]}
    />
  );
}
