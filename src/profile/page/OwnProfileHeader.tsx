/*
 * Composes the header of the own profile out of the profile row, the separately loaded stats and
 * the picture outbox. Unsent pictures are looked up once here and handed to the cover and the
 * avatar, while failed ones also get a notice below. Row and stats may each be missing, and the
 * derived values say what is shown until they come: dashes for figures, a fallback for the name.
 * The refreshKey goes to the count hooks and the coin balances, while isComplete holds back the
 * setup prompts.
 */
import { StyleSheet, View } from 'react-native';
import { feature } from '../../core/settings/features';
import { formatCount } from '../../core/text/formatCount';
import type { ProfileStats } from '../../data/business/analyticsManager';
import { useUnsentEntries } from '../../data/kit/outbox';
import { floorScore } from '../../data/people/ranks';
import { openScreen } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { StatRow } from '../../ui/StatRow';
import { changePicture } from '../edit/changePicture';
import { pictureOutbox, pictureUrlOf } from '../edit/pictureOutbox';
import { CoinBalances } from './CoinBalances';
import { OwnProfileNames } from './OwnProfileNames';
import { OwnProfilePicture } from './OwnProfilePicture';
import { OwnProfileTopBar } from './OwnProfileTopBar';
import { ProfileCover } from './ProfileCover';
import { ProfileSetupPrompts } from './ProfileSetupPrompts';
import { UnsentPictureNotice } from './UnsentPictureNotice';
import type { OwnProfileRow } from './useOwnProfileRow';
import { useClubInvitationCount, useTicketCount } from './useOwnProfileStats';
import { VibeLevel } from './VibeLevel';

/**
 * Keeps "not loaded" apart from "none": undefined gives a dash, 0 is formatted as a number.
 */
const countOrDash = (count: number | undefined) => (count === undefined ? '–' : formatCount(count));

interface Props {
  userId: string;
  row: OwnProfileRow | null;
  counts: ProfileStats | undefined;
  refreshKey: number;
  isWide: boolean;
  /** All parts that change the header's height are loaded, or have timed out. */
  isComplete: boolean;
}

/** Top of the own profile: cover, names, stats and level. */
export function OwnProfileHeader({ userId, row, counts, refreshKey, isWide, isComplete }: Props) {
  const { user } = useAuth();
  const invitations = useClubInvitationCount(userId, refreshKey);
  const tickets = useTicketCount(userId, refreshKey);
  const pictures = useUnsentEntries(pictureOutbox, userId);
  // Several entries of one kind can be waiting; the last in the list stands for what was chosen
  // last. No match gives undefined, and the stored address remains.
  const unsentPictureOf = (kind: string) => pictures.findLast((picture) => picture.kind === kind);
  const [face, cover] = [unsentPictureOf('avatar'), unsentPictureOf('cover')];
  // True for an unsent picture as well as a stored one, as pictureUrlOf is given both. The setup
  // prompts and changePicture rely on this instead of looking at the row alone.
  const hasFace = !!pictureUrlOf(face, row?.avatar_url);
  const hasCover = !!pictureUrlOf(cover, row?.cover_url);
  // The row's username comes first, then the one in the account's metadata, then a fixed word;
  // empty strings are skipped as well.
  const name = row?.username || user?.user_metadata?.username || 'Raroz';
  // There is a score even before the row is loaded, so the stats check the row before showing it;
  // otherwise a placeholder figure would pass for a real one.
  const score = floorScore(row?.vibe_score);

  // Only the loaded stats feed the "Crew" figure. The row's own count is used for isNew alone:
  // with 12 followers in the row and no stats yet, the person is not new, so the stat row appears
  // with a dash under "Crew" until the stats arrive.
  const followers = counts?.followerCount;
  // Stats that are not loaded count as zero here, so this can turn false once they come. That is
  // why the prompts receive isNew only together with existing counts.
  const isNew =
    !!row && !score && !(followers ?? row.followers_count) && !counts?.yolvCount && !counts?.followingCount;
  // Called while rendering, it returns the handler for the press. The total goes along with the
  // request, with null made undefined.
  const openFollows = (mode: 'followers' | 'following', total: number | null | undefined) => () =>
    void openScreen('followList', { userId, mode, total: total ?? undefined });
  // A failed gallery picture gets no notice here, since the header shows only the avatar and the
  // cover. Below the names, the order runs from stats and level to coins and prompts; the prompts
  // wait for the row too, because they need its bio.
  return (
    <View>
      <OwnProfileTopBar invitations={invitations} tickets={tickets} />
      <ProfileCover
        url={row?.cover_url ?? null}
        unsentPicture={cover}
        isRounded={isWide}
        onChange={() => void changePicture('cover', userId, hasCover)}
      />
      <OwnProfilePicture
        name={name}
        url={row?.avatar_url ?? null}
        unsentPicture={face}
        showsOnline={row?.show_online !== false}
        onChange={() => void changePicture('avatar', userId, hasFace)}
      />
      <View style={styles.below}>
        {pictures
          .filter(({ sending, kind }) => sending === 'failed' && kind !== 'gallery')
          .map((picture) => (
            <UnsentPictureNotice key={picture.id} picture={picture} />
          ))}
        <OwnProfileNames username={name} row={row} />
        {!isNew && (
          <StatRow
            stats={[
              { label: 'Zuzez', value: countOrDash(counts?.yolvCount) },
              {
                label: 'Crew',
                value: countOrDash(followers),
                spoken: `See crew list, ${followers ?? 'not loaded'}`,
                onPress: openFollows('followers', followers),
              },
              {
                label: 'Following',
                value: countOrDash(counts?.followingCount),
                spoken: `See following list, ${counts?.followingCount ?? 'not loaded'}`,
                onPress: openFollows('following', counts?.followingCount),
              },
              { label: 'Vibed', value: countOrDash(row ? score : undefined) },
            ]}
          />
        )}
        {score > 0 && <VibeLevel score={score} />}
        {feature('gifting') && <CoinBalances userId={userId} refreshKey={refreshKey} />}
        {!!row && isComplete && (
          <ProfileSetupPrompts
            hasPicture={hasFace}
            hasBio={!!row.bio}
            isNew={isNew && !!counts}
            onPicture={() => void pictureOutbox.pick('avatar', userId)}
          />
        )}
      </View>
    </View>
  );
}

/**
 * The side padding applies only to the part below the picture, so the cover gets none from here.
 */
const styles = StyleSheet.create({
  below: { gap: GUTTER, paddingTop: SPACING.md, paddingHorizontal: GUTTER },
});
