/*
 * Puts together the top of the own profile from three sources: the stored row, the counts read
 * separately, and pictures still waiting in the outbox. They arrive at different times, so the
 * parts below accept missing values and show a dash, a fallback name or nothing until then. An
 * unsent picture is handed to Cover and Face beside the stored address. The turn number is passed
 * on to the hooks and to Coins, and OwnPage raises it with each renewal.
 */
import { StyleSheet, View } from 'react-native';
import { feature } from '../../core/settings/features';
import { countText } from '../../core/text/countText';
import type { ProfileStats } from '../../data/business/analyticsManager';
import { useUnsent } from '../../data/kit/outbox';
import { wholeScore } from '../../data/people/ranks';
import { openDoor } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { StatRow } from '../../ui/StatRow';
import { changePicture } from '../edit/changePicture';
import { ownPictures, shownAs } from '../edit/ownPictures';
import { Coins } from './Coins';
import { Cover } from './Cover';
import { Face } from './Face';
import { Invitations } from './Invitations';
import { Names } from './Names';
import { PageHeader } from './PageHeader';
import { PictureProblem } from './PictureProblem';
import { useClubInvitations, useTicketCount } from './useCounts';
import type { OwnRow } from './useOwnRow';
import { VibeLevel } from './VibeLevel';

/**
 * Zero is a known count and goes through countText; only undefined, meaning not loaded, becomes a
 * dash.
 */
const shown = (count: number | undefined) => (count === undefined ? '–' : countText(count));

interface Props {
  userId: string;
  row: OwnRow | null;
  counts: ProfileStats | undefined;
  turn: number;
  isWide: boolean;
  /** All that makes it taller is known, or has been waited for. */
  isWhole: boolean;
}

/** The first view: who somebody is here, and how far they have come. */
export function Head({ userId, row, counts, turn, isWide, isWhole }: Props) {
  const { user } = useAuth();
  const invitations = useClubInvitations(userId, turn);
  const tickets = useTicketCount(userId, turn);
  const pictures = useUnsent(ownPictures, userId);
  // The last entry of a kind wins, so with two unsent avatars the one later in the list is taken.
  const chosen = (kind: string) => pictures.findLast((one) => one.kind === kind);
  const [face, cover] = [chosen('avatar'), chosen('cover')];
  // Both flags weigh the unsent picture together with the stored one. They tell changePicture
  // whether there is one already, and hasFace also goes to Invitations.
  const hasFace = !!shownAs(face, row?.avatar_url);
  const hasCover = !!shownAs(cover, row?.cover_url);
  // An empty string is passed over like a missing one, so the name handed down always has
  // something to show.
  const name = row?.username || user?.user_metadata?.username || 'Raroz';
  // Computed even without a row, which is why the "Vibed" figure is passed as undefined until the
  // row is there.
  const score = wholeScore(row?.vibe_score);

  // The separate counts win, and a 0 among them stands, since ?? only skips null and undefined.
  // Until they are read, the row's own number fills in.
  const followers = counts?.followerCount ?? row?.followers_count;
  // Missing counts look like zeros here: a row with no score and no followers is new until the
  // counts say otherwise. The figures may stay hidden meanwhile, but Invitations is told isNew
  // only once counts exist, so nobody is greeted as new on a guess.
  const isNew = !!row && !score && !followers && !counts?.yolvCount && !counts?.followingCount;
  // Returns the press handler rather than opening at once; a null total is turned into undefined
  // for the door.
  const openFollows = (mode: 'followers' | 'following', total: number | null | undefined) => () =>
    void openDoor('followList', { userId, mode, total: total ?? undefined });
  return (
    <View>
      <PageHeader invitations={invitations} tickets={tickets} />
      <Cover
        url={row?.cover_url ?? null}
        chosen={cover}
        isRounded={isWide}
        onChange={() => void changePicture('cover', userId, hasCover)}
      />
      <Face
        name={name}
        url={row?.avatar_url ?? null}
        chosen={face}
        showsOnline={row?.show_online !== false}
        onChange={() => void changePicture('avatar', userId, hasFace)}
      />
      <View style={styles.below}>
        {pictures
          .filter(({ sending, kind }) => sending === 'failed' && kind !== 'gallery')
          .map((picture) => (
            <PictureProblem key={picture.id} picture={picture} />
          ))}
        <Names username={name} row={row} />
        {!isNew && (
          <StatRow
            stats={[
              { label: 'Zuzez', value: shown(counts?.yolvCount) },
              {
                label: 'Crew',
                value: shown(followers),
                spoken: `See crew list, ${followers ?? 'not loaded'}`,
                onPress: openFollows('followers', followers),
              },
              {
                label: 'Following',
                value: shown(counts?.followingCount),
                spoken: `See following list, ${counts?.followingCount ?? 'not loaded'}`,
                onPress: openFollows('following', counts?.followingCount),
              },
              { label: 'Vibed', value: shown(row ? score : undefined) },
            ]}
          />
        )}
        {score > 0 && <VibeLevel score={score} />}
        {feature('gifting') && <Coins userId={userId} turn={turn} />}
        {!!row && isWhole && (
          <Invitations
            hasPicture={hasFace}
            hasBio={!!row.bio}
            isNew={isNew && !!counts}
            onPicture={() => void ownPictures.pick('avatar', userId)}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  below: { gap: GUTTER, paddingTop: SPACING.md, paddingHorizontal: GUTTER },
});
