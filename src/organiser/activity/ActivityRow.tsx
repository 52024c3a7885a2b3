import { timeAgo } from '../../core/time/ago';
import { type HostDeed, isNewDeed } from '../../data/events/hostActivity';
import { ReportButton } from '../../eventkit/ReportButton';
import { openProfile } from '../../shell/doors';
import { SPACING } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { type DeedSign, deedText } from './deeds';

interface ActivityRowProps {
  deed: HostDeed;
  sign: DeedSign;
  isAtEvent: boolean;
  /** With all that was written. */
  isWhole: boolean;
  now: Date;
}

/** Who did what, and when. It leads to the person, unless they hide. */
export function ActivityRow({ deed, sign, isAtEvent, isWhole, now }: ActivityRowProps) {
  const { person, created_at } = deed;
  const name = person?.username ?? 'Someone';
  const leads = person?.identity_mode === 'public';
  // Other words can be reported where they stand.
  const canReport = isAtEvent && deed.kind === 'rating' && !!deed.words;
  return (
    <PersonRow
      avatar={{ name, url: person?.avatar_url, size: isAtEvent ? 40 : 46, sign }}
      title={leads ? `@${name}` : name}
      caption={deedText(deed, isAtEvent, isWhole)}
      captionLines={isWhole ? 0 : 2}
      time={timeAgo(created_at, now.getTime())}
      unread={isNewDeed(deed, now.getTime())}
      lit
      inset={SPACING.lg}
      end={canReport && <ReportButton kind="review" id={deed.id} what={`review by ${name}`} />}
      onPress={leads ? () => openProfile(person.id, person) : undefined}
      style={[!leads && { paddingHorizontal: SPACING.lg }, canReport && { paddingRight: SPACING.sm }]}
    />
  );
}
