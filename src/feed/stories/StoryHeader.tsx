import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { openProfile, type Person } from '../../shell/screens';
import { SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { IconButton } from '../../ui/IconButton';
import { audioState, useIsMuted } from '../../ui/media/audioState';
import { PicturePill } from '../../ui/PicturePill';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { type Story, storyAgeText } from './stories';

interface StoryHeaderProps {
  person: Person;
  story?: Story;
  isResharing: boolean;
  /** Undefined for the user's own stories. */
  onReshare?: () => void;
  /** Opens the menu to delete or report the story. */
  onMenu?: () => void;
  onClose: () => void;
}

/** Shows the author and age of the story, and its actions. */
export function StoryHeader({ person, story, isResharing, onReshare, onMenu, onClose }: StoryHeaderProps) {
  const muted = useIsMuted();
  const age = useNow((now) => (story ? storyAgeText(story.created_at, now) : ''));
  return (
    <View style={styles.row}>
      <PressableScale
        accessibilityLabel={`Open profile of ${person.username}`}
        onPress={() => openProfile(person.id, person)}
        style={styles.person}
      >
        <Avatar name={person.username} url={person.avatar_url} size={40} style={styles.face} />
        <View style={styles.names}>
          <Text variant="row" color="#ffffff" numberOfLines={1}>
            @{person.username}
          </Text>
          {!!story && (
            <Text variant="caption" color="#ffffff">
              {age}
            </Text>
          )}
        </View>
      </PressableScale>
      {story?.media_type === 'video' && (
        <IconButton
          kind="plain"
          color="#ffffff"
          icon={muted ? 'volume-x' : 'volume-2'}
          label={muted ? 'Turn sound on' : 'Turn sound off'}
          onPress={() => audioState.setMuted(!muted)}
        />
      )}
      {onReshare && (
        <PicturePill
          icon="repeat"
          label="Reshare"
          busy={isResharing}
          onPress={onReshare}
          style={styles.pill}
        />
      )}
      {onMenu && (
        <IconButton
          kind="plain"
          color="#ffffff"
          icon="more-horizontal"
          label="More"
          onPress={onMenu}
          style={styles.beside}
        />
      )}
      <IconButton
        kind="plain"
        color="#ffffff"
        icon="x"
        iconSize={24}
        label="Close"
        onPress={onClose}
        style={styles.beside}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  face: { width: 44, height: 44, borderRadius: 22, borderWidth: 2, borderColor: '#ffffff' },
  person: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  names: { flexShrink: 1, minWidth: 0 },
  // The icons have their own spacing, so leave more space for the name.
  beside: { marginLeft: -SPACING.sm },
  pill: { paddingHorizontal: SPACING.md, gap: 6 },
});
