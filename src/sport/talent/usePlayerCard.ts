import { useEffect, useEffectEvent } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { watchNews } from '../../data/kit/news';
import { refusalText } from '../../data/kit/refusal';
import { useRead } from '../../data/kit/useRead';
import { talentConfig } from '../../data/sport/talentConfig';
import { TalentEngine } from '../../data/sport/talentEngine';
import { useGuestTap } from '../../eventkit/useGuestTap';
import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { confirm } from '../../ui/overlay/ask';

async function readCard(playerId: string, userId: string | null) {
  const [player, words, career, ratings, follows, viewerCard, ownRating] = await Promise.all([
    TalentEngine.getPlayer(playerId),
    userId ? TalentEngine.getOwnWords(playerId) : null,
    TalentEngine.getCareer(playerId),
    TalentEngine.getRecentRatings(playerId),
    TalentEngine.isFollowing(playerId, userId),
    userId ? TalentEngine.findPlayerOf(userId) : null,
    TalentEngine.getOwnRating(playerId, userId),
  ]);
  if (player === undefined) return undefined;
  const own = words?.can_edit ? words : null;
  // Of players under 18, others see neither whole name, age, photo nor region.
  const shown = player &&
    words && {
      ...player,
      full_name: words.full_name,
      known_as: words.known_as,
      age: words.age,
      ...(own && { region: own.region, photo_url: own.photo_url }),
    };
  return { player: shown ?? player, own, career, ratings, follows: !!follows, viewerCard, ownRating };
}

type Card = NonNullable<Awaited<ReturnType<typeof readCard>>>;
export type CardPlayer = NonNullable<Card['player']>;
export type Career = NonNullable<Card['career']>;
export type PlayerRating = NonNullable<Card['ratings']>[number];

/** One talent as the viewer sees it, and what they can do with the card. */
export function usePlayerCard(playerId: string) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const { state, value, reload, change } = useRead(`${playerId}:${userId}`, () => readCard(playerId, userId));
  const onRated = useEffectEvent(reload);
  useEffect(() => watchNews(`player:${playerId}`, { kind: 'card', read: () => onRated() }), [playerId]);
  const optimistic = useOptimistic();
  const guest = useGuestTap(userId, async (isAtTap) => {
    if (!isAtTap) return;
    // Whoever follows them already goes on doing so.
    await optimistic({
      apply() {},
      undo() {},
      write: () => TalentEngine.toggleFollow(playerId, userId, false),
    });
    reload();
  });
  const player = value?.player;
  const isMine = !!player?.is_claimed && !!value?.own;

  const showFollow = (follows: boolean) =>
    change((card) => ({
      ...card,
      follows,
      player: card.player && {
        ...card.player,
        follower_count: Math.max(0, card.player.follower_count + (follows ? 1 : -1)),
      },
    }));

  return {
    state,
    reload,
    player,
    career: value?.career,
    ratings: value?.ratings,
    /** The viewer's. */
    ownRating: value?.ownRating,
    follows: !!value?.follows,
    own: value?.own,
    noun: talentConfig(player?.category).noun,
    userId,
    canClaim: !!userId && !!player && !player.is_claimed,
    /** One neither rates nor follows oneself. */
    isMine,
    canRemoveNotes: isMine || profile?.role === 'admin' || (!!value?.own && (player?.age ?? 18) < 18),

    follow() {
      if (!userId) {
        guest.tap();
        return void openSignIn('Sign in to follow players');
      }
      const was = !!value?.follows;
      void optimistic({
        apply: () => showFollow(!was),
        undo: () => showFollow(was),
        write: async () => (await TalentEngine.toggleFollow(playerId, userId, was)) !== was,
      });
    },

    async claim() {
      if (value?.viewerCard) return tell('You have a card already, and everybody has one', 'info');
      const isSure = await confirm({
        title: 'This is me',
        message:
          'The card becomes yours, and your profile leads to it. A claim can’t be taken back, and everybody has one card.',
        action: 'Claim this card',
        icon: 'award',
      });
      if (!isSure) return;
      const isClaimed = await TalentEngine.claimPlayer(playerId, userId).catch(refusalText);
      if (isClaimed === true) tell('Player profile claimed — it’s yours now', 'success');
      else tell(isClaimed || 'Could not claim this profile', 'error');
      reload();
    },

    removeNote: (ratingId: string) =>
      optimistic({
        key: ratingId,
        apply: () => showNote(ratingId, null),
        undo: reload,
        write: () => TalentEngine.removeNote(ratingId),
        message: 'The note is still there. Try again.',
      }),
  };

  function showNote(ratingId: string, note: string | null) {
    change((card) => ({
      ...card,
      ratings: card.ratings?.map((one) => (one.id === ratingId ? { ...one, note: note as string } : one)),
    }));
  }
}
