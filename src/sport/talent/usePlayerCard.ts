/*
 * Reads all parts of a player's card in parallel, merges in the details this viewer may see, and
 * offers the actions on it. Following and removing a note change the loaded card at once and hand
 * `useOptimisticWrite` a way back. Claiming waits for the answer and then reloads. A broadcast for
 * the player also triggers a reload.
 */
import { useEffect, useEffectEvent } from 'react';
import { refusalText } from '../../core/backend/requests';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { showToast } from '../../core/toast';
import { watchBroadcasts } from '../../data/kit/broadcasts';
import { useRead } from '../../data/kit/useRead';
import { talentConfig } from '../../data/sport/talentConfig';
import { TalentEngine } from '../../data/sport/talentEngine';
import { useContinueAfterSignIn } from '../../eventkit/useContinueAfterSignIn';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';

async function readPlayerCard(playerId: string, userId: string | null) {
  // One rejected read rejects the whole card. Guests skip the two reads that need an account and
  // get null for them.
  const [player, details, career, ratings, follows, viewerCard, ownRating] = await Promise.all([
    TalentEngine.getPlayer(playerId),
    userId ? TalentEngine.getOwnWords(playerId) : null,
    TalentEngine.getCareer(playerId),
    TalentEngine.getRecentRatings(playerId),
    TalentEngine.isFollowing(playerId, userId),
    userId ? TalentEngine.findPlayerOf(userId) : null,
    TalentEngine.getOwnRating(playerId, userId),
  ]);
  // `undefined` and null differ here: `undefined` gives up the whole card, while null goes on and
  // yields a card without a player, which the profile sheet shows as "Player not found".
  if (player === undefined) return undefined;
  // Details can come without the right to edit. Name and age are then still merged in, but region
  // and photo stay as in the public record, and `own` is null.
  const editableDetails = details?.can_edit ? details : null;
  // For players under 18, other users see no full name, age, photo or region.
  const visiblePlayer = player &&
    details && {
      ...player,
      full_name: details.full_name,
      known_as: details.known_as,
      age: details.age,
      ...(editableDetails && { region: editableDetails.region, photo_url: editableDetails.photo_url }),
    };
  return {
    player: visiblePlayer ?? player,
    own: editableDetails,
    career,
    ratings,
    follows: !!follows,
    viewerCard,
    ownRating,
  };
}

type PlayerCardData = NonNullable<Awaited<ReturnType<typeof readPlayerCard>>>;
export type CardPlayer = NonNullable<PlayerCardData['player']>;
export type PlayerCareer = NonNullable<PlayerCardData['career']>;
export type PlayerRating = NonNullable<PlayerCardData['ratings']>[number];

/** Loads a player's card as the viewer may see it, and returns the viewer's actions. */
export function usePlayerCard(playerId: string) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  // The key holds the viewer too: it goes from "tumi:null" to "tumi:thandi" on sign-in, since
  // names, follow state and own rating depend on who looks.
  const { state, value, reload, change } = useRead(`${playerId}:${userId}`, () =>
    readPlayerCard(playerId, userId),
  );
  // Gives the subscription the latest `reload` without making it a dependency, so the effect
  // subscribes again only for another player.
  const onRated = useEffectEvent(reload);
  useEffect(() => watchBroadcasts(`player:${playerId}`, { kind: 'card', read: () => onRated() }), [playerId]);
  const optimistic = useOptimisticWrite();
  const followAfterSignIn = useContinueAfterSignIn(userId, async (isFromTap) => {
    if (!isFromTap) return;
    // After sign-in, follow only: a toggle would unfollow a player the user already follows.
    await optimistic({
      // Nothing is shown in advance, as the card of the new user may still be loading; the
      // `reload` below brings in the result.
      apply() {},
      undo() {},
      write: () => TalentEngine.toggleFollow(playerId, userId, false),
    });
    reload();
  });
  const player = value?.player;
  // The right to edit isn't enough, since an unclaimed card can have an editor too.
  const isMine = !!player?.is_claimed && !!value?.own;

  // Moves the flag and the count together, so undoing is the same call with the opposite value: 12
  // becomes 13 and then 12 again. The count stops at 0.
  const showFollow = (follows: boolean) =>
    change((card) => ({
      ...card,
      follows,
      player: card.player && {
        ...card.player,
        follower_count: Math.max(0, card.player.follower_count + (follows ? 1 : -1)),
      },
    }));

  // Notes can be removed by the card's owner, by an admin, and by an editor if the player is under
  // 18. An unknown age counts as 18 and gives an editor no such right.
  return {
    state,
    reload,
    player,
    career: value?.career,
    ratings: value?.ratings,
    /** Rating by the viewer. */
    ownRating: value?.ownRating,
    follows: !!value?.follows,
    own: value?.own,
    noun: talentConfig(player?.category).noun,
    userId,
    canClaim: !!userId && !!player && !player.is_claimed,
    /** Users can't rate or follow themselves. */
    isMine,
    canRemoveNotes: isMine || profile?.role === 'admin' || (!!value?.own && (player?.age ?? 18) < 18),

    follow() {
      if (!userId) {
        // The tap has to be noted before sign-in opens, so that the follow can continue
        // afterwards.
        followAfterSignIn.tap();
        return void openSignIn('Sign in to follow players');
      }
      // Read once, because `apply` changes the card while `undo` and `write` still need the
      // earlier value.
      const wasFollowing = !!value?.follows;
      void optimistic({
        apply: () => showFollow(!wasFollowing),
        undo: () => showFollow(wasFollowing),
        // Succeeds if the returned follow state differs from the earlier one: from false, true is
        // a success and false a failure.
        write: async () => (await TalentEngine.toggleFollow(playerId, userId, wasFollowing)) !== wasFollowing,
      });
    },

    async claim() {
      if (value?.viewerCard) return showToast('You have a card already, and everybody has one', 'info');
      const isConfirmed = await showConfirm({
        title: 'This is me',
        message:
          'The card becomes yours, and your profile leads to it. A claim can’t be taken back, and everybody has one card.',
        action: 'Claim this card',
        icon: 'award',
      });
      if (!isConfirmed) return;
      // A rejection is turned into its text, so the result is compared with `true`: a refusal text
      // is truthy as well.
      const isClaimed = await TalentEngine.claimPlayer(playerId, userId).catch(refusalText);
      if (isClaimed === true) showToast('Player profile claimed — it’s yours now', 'success');
      else showToast(isClaimed || 'Could not claim this profile', 'error');
      reload();
    },

    // `undo` reads the card again, because the removed text isn't kept here.
    removeNote: (ratingId: string) =>
      optimistic({
        key: ratingId,
        apply: () => showNote(ratingId, null),
        undo: reload,
        write: () => TalentEngine.removeNote(ratingId),
        message: 'The note is still there. Try again.',
      }),
  };

  // Changes one rating in the loaded card and leaves its score alone. Being a function
  // declaration, it is hoisted and can stand after the `return`.
  function showNote(ratingId: string, note: string | null) {
    change((card) => ({
      ...card,
      ratings: card.ratings?.map((rating) =>
        rating.id === ratingId ? { ...rating, note: note as string } : rating,
      ),
    }));
  }
}
