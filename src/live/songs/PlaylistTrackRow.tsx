/*
 * Draws one requested song with its rank, cover link, details, actions and vote button. The row
 * keeps no playlist state: votes and permissions come in as props, and presses go back to the
 * parent through callbacks. Whether the song is played changes its look and the moderator's
 * button, while ownership and moderation rights decide between removing and reporting.
 */
import { StyleSheet, View } from 'react-native';
import { safeOpenExternal } from '../../core/text/links';
import { formatDuration, MusicService } from '../../data/events/night/musicService';
import type { PlaylistTrack } from '../../data/events/night/playlistManager';
import { ReportButton } from '../../eventkit/ReportButton';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useMisTapGuard } from '../../ui/useMisTapGuard';
import { voteCountText } from '../polls/voteText';
import { SongCover } from './SongCover';

interface PlaylistTrackRowProps {
  track: PlaylistTrack;
  /** Starts at 1. */
  rank: number;
  /**
   * Shown on the vote button and also spoken in its accessibility label.
   */
  votes: number;
  /**
   * Whether the current user's vote counts for this song. It colours the button and sets its
   * selected state.
   */
  voted: boolean;
  /**
   * Adds the button for the played mark and allows removal of any song. Without it, users can
   * remove their own song and report the others.
   */
  canModerate: boolean;
  onVote: () => void;
  /**
   * Serves both directions: the same callback marks a song as played and takes the mark back, with
   * only icon and label changing.
   */
  onMarkPlayed: () => void;
  /**
   * Runs only if the guard against mistaken taps lets the press through.
   */
  onRemove: () => void;
}

/**
 * Ranks up to this one get the accent colour. Rank 1 shows a flame, 2 and 3 are coloured numbers,
 * and 4 onwards are muted.
 */
const MAX_LEADING_RANK = 3;

function TrackRank({ rank, isPlayed }: { rank: number; isPlayed: boolean }) {
  const colors = useColors();
  // Being played comes before the rank, so a played song in first place shows the check mark and
  // not the flame.
  if (isPlayed) return <Icon name="check" size={18} color={colors.ink(colors.success)} />;
  return (
    <Text variant="row" color={rank <= MAX_LEADING_RANK ? 'primaryInk' : 'muted'} center style={styles.heavy}>
      {rank === 1 ? '🔥' : rank}
    </Text>
  );
}

/** Requested song with its votes. */
export function PlaylistTrackRow({
  track,
  rank,
  votes,
  voted,
  canModerate,
  onVote,
  onMarkPlayed,
  onRemove,
}: PlaylistTrackRowProps) {
  const colors = useColors();
  // Tied to the track's id. The remove button also tells it whether the song is the user's own
  // before onRemove may run.
  const isIntentional = useMisTapGuard(track.id);
  // Two ids are in use: track_id belongs to the music platform and builds the link that opens the
  // song, while track.id identifies the request for the guard and for reports.
  const { title, artist, username, dedication, duration_ms, platform, track_id, thumbnail } = track;
  const isPlayed = track.status === 'played';
  // The user's vote wins over the played state, so a played song keeps an accented arrow and count
  // if the user voted for it. Its title is muted all the same.
  const ink = voted ? 'primaryInk' : isPlayed ? 'muted' : 'text';
  return (
    <View
      role="listitem"
      style={[styles.row, rank > 1 && { borderTopWidth: 1, borderTopColor: colors.line }]}
    >
      <View style={styles.rank}>
        <TrackRank rank={rank} isPlayed={isPlayed} />
      </View>
      <PressableScale
        accessibilityRole="link"
        accessibilityLabel={`Open ${title}`}
        onPress={() => void safeOpenExternal(MusicService.getOpenUrl({ id: track_id, platform }))}
      >
        <SongCover url={thumbnail} />
        <View style={[styles.leave, { backgroundColor: colors.scrim }]}>
          <Icon name="external-link" size={11} color="#ffffff" />
        </View>
      </PressableScale>
      <View style={styles.words}>
        <Text variant="row" color={isPlayed ? 'muted' : 'text'} numberOfLines={2}>
          {title}
        </Text>
        <Text variant="caption">{[artist, formatDuration(duration_ms)].filter(Boolean).join(' · ')}</Text>
        {!!username && <Text variant="caption">req. @{username}</Text>}
        {!!dedication && (
          <Text variant="caption" color="text" numberOfLines={2}>
            💬 “{dedication}”
          </Text>
        )}
      </View>
      {canModerate && (
        <IconButton
          kind="plain"
          icon={isPlayed ? 'rotate-ccw' : 'check-circle'}
          iconSize={18}
          size={36}
          label={`${isPlayed ? 'Mark as not played' : 'Mark as played'}: ${title}`}
          color={isPlayed ? colors.muted : colors.ink(colors.success)}
          onPress={onMarkPlayed}
        />
      )}
      {canModerate || track.is_mine ? (
        <IconButton
          kind="plain"
          icon="trash-2"
          iconSize={18}
          size={36}
          label={`Remove ${title}`}
          color={colors.ink(colors.danger)}
          onPress={() => isIntentional(track.is_mine) && onRemove()}
        />
      ) : (
        <View style={styles.report}>
          <ReportButton kind="song" id={track.id} subject={title} />
        </View>
      )}
      <PressableScale
        accessibilityLabel={`Vote for ${title}, ${voteCountText(votes)}`}
        accessibilityState={{ selected: voted }}
        haptic="medium"
        onPress={onVote}
        style={[
          styles.vote,
          {
            backgroundColor: voted ? colors.tint : colors.fill,
            borderColor: voted ? colors.primaryInk : 'transparent',
          },
        ]}
      >
        <Icon name="arrow-up" size={16} color={ink} />
        <Text variant="label" color={ink} style={styles.number}>
          {votes}
        </Text>
      </PressableScale>
    </View>
  );
}

/**
 * The rank, cover and buttons have fixed widths, so the words take the remaining space. Their zero
 * minimum width lets long titles wrap instead of pushing the buttons out of the row.
 */
const styles = StyleSheet.create({
  row: { minHeight: 75, flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 10 },
  rank: { width: 20, alignItems: 'center' },
  heavy: { fontWeight: '800' },
  leave: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    width: 20,
    height: 20,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, minWidth: 0, marginLeft: SPACING.xs },
  // Aligns the icon with the delete buttons.
  report: { marginRight: 4 },
  vote: {
    width: 48,
    height: 48,
    borderRadius: 14,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: { fontVariant: ['tabular-nums'], fontWeight: '800' },
});
