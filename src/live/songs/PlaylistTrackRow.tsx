import { StyleSheet, View } from 'react-native';
import { safeOpenExternal } from '../../core/text/links';
import { durationText, MusicService } from '../../data/events/night/musicService';
import type { PlaylistTrack } from '../../data/events/night/playlistManager';
import { ReportButton } from '../../eventkit/ReportButton';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAim } from '../../ui/useAim';
import { votesText } from '../polls/share';
import { Cover } from './Cover';

interface PlaylistTrackRowProps {
  track: PlaylistTrack;
  /** From 1. */
  rank: number;
  votes: number;
  voted: boolean;
  canModerate: boolean;
  onVote: () => void;
  onMarkPlayed: () => void;
  onRemove: () => void;
}

const LEADING = 3;

function Rank({ rank, isPlayed }: { rank: number; isPlayed: boolean }) {
  const roles = useRoles();
  if (isPlayed) return <Icon name="check" size={18} color={roles.ink(roles.success)} />;
  return (
    <Text variant="row" color={rank <= LEADING ? 'primaryInk' : 'muted'} center style={styles.heavy}>
      {rank === 1 ? '🔥' : rank}
    </Text>
  );
}

/** One song that somebody asked for. */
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
  const roles = useRoles();
  const isMeant = useAim(track.id);
  const { title, artist, username, dedication, duration_ms, platform, track_id, thumbnail } = track;
  const isPlayed = track.status === 'played';
  const ink = voted ? 'primaryInk' : isPlayed ? 'muted' : 'text';
  return (
    <View role="listitem" style={[styles.row, rank > 1 && { borderTopWidth: 1, borderTopColor: roles.line }]}>
      <View style={styles.rank}>
        <Rank rank={rank} isPlayed={isPlayed} />
      </View>
      <PressableScale
        accessibilityRole="link"
        accessibilityLabel={`Open ${title}`}
        onPress={() => void safeOpenExternal(MusicService.getOpenUrl({ id: track_id, platform }))}
      >
        <Cover url={thumbnail} />
        <View style={[styles.leave, { backgroundColor: roles.scrim }]}>
          <Icon name="external-link" size={11} color="#ffffff" />
        </View>
      </PressableScale>
      <View style={styles.words}>
        <Text variant="row" color={isPlayed ? 'muted' : 'text'} numberOfLines={2}>
          {title}
        </Text>
        <Text variant="caption">{[artist, durationText(duration_ms)].filter(Boolean).join(' · ')}</Text>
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
          color={isPlayed ? roles.muted : roles.ink(roles.success)}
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
          color={roles.ink(roles.danger)}
          onPress={() => isMeant(track.is_mine) && onRemove()}
        />
      ) : (
        <View style={styles.report}>
          <ReportButton kind="song" id={track.id} what={title} />
        </View>
      )}
      <PressableScale
        accessibilityLabel={`Vote for ${title}, ${votesText(votes)}`}
        accessibilityState={{ selected: voted }}
        haptic="medium"
        onPress={onVote}
        style={[
          styles.vote,
          {
            backgroundColor: voted ? roles.tint : roles.fill,
            borderColor: voted ? roles.primaryInk : 'transparent',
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
  // Its sign stands in the column of the bins.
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
