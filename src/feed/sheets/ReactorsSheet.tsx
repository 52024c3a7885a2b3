import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { ReactionManager } from '../../data/events/reactionManager';
import { useRead } from '../../data/kit/useRead';
import { MembersOnly } from '../../shell/MembersOnly';
import { openProfile } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { emojiOf } from '../../ui/reactions';

const ALL_TAB = 'all';

interface ReactorsProps {
  eventId: string;
  onClose: () => void;
}

/** Lists the reactions to an event and who made them. Signed-out users only see the counts. */
export default function ReactorsSheet({ eventId, onClose }: ReactorsProps) {
  const isSignedOut = !useAuth().user;
  return (
    <Sheet title="Reactions" maxHeight={0.65} onClose={onClose}>
      {isSignedOut ? <ReactionCounts eventId={eventId} /> : <ReactorList eventId={eventId} />}
    </Sheet>
  );
}

function ReactionCounts({ eventId }: { eventId: string }) {
  const { state, value, reload } = useRead(eventId, () => ReactionManager.fetchCounts(eventId));
  const counts = Object.entries(value?.counts ?? {}).map(([key, total]) => `${emojiOf(key)} ${total}`);
  return (
    <ListStates state={state} label="Reactions" empty="No reactions yet" onRetry={reload}>
      {counts.length > 0 && (
        <MembersOnly icon="smile" title={counts.join('   ')} message="Members see who reacted." />
      )}
    </ListStates>
  );
}

function ReactorList({ eventId }: { eventId: string }) {
  const { state, value: rows = [], reload } = useRead(eventId, () => ReactionManager.fetchReactors(eventId));
  const [selectedEmoji, setSelectedEmoji] = useState(ALL_TAB);

  const reactors = rows.map((row) => ({ ...row, emoji: emojiOf(row.reaction_key) }));
  const emojis = [...new Set(reactors.map(({ emoji }) => emoji))];
  const visibleReactors = reactors.filter(
    ({ emoji }) => selectedEmoji === ALL_TAB || emoji === selectedEmoji,
  );

  return (
    <>
      {emojis.length > 1 && (
        <ChipRow
          label="Reaction"
          options={[{ key: ALL_TAB, label: 'All' }, ...emojis.map((emoji) => ({ key: emoji, label: emoji }))]}
          value={selectedEmoji}
          onChange={setSelectedEmoji}
          bleed={SPACING.lg}
          style={styles.chips}
        />
      )}
      <ListStates state={state} label="Reactions" empty="No reactions yet" onRetry={reload}>
        {visibleReactors.map(({ user_id, reaction_key, emoji, ...person }) => (
          <PersonRow
            key={`${user_id}:${reaction_key}`}
            avatar={{ name: person.username, url: person.avatar_url }}
            title={`@${person.username || 'Raroz'}`}
            end={<Text style={styles.emoji}>{emoji}</Text>}
            onPress={() => openProfile(user_id, person)}
          />
        ))}
      </ListStates>
    </>
  );
}

const styles = StyleSheet.create({
  chips: { paddingBottom: SPACING.sm },
  emoji: { fontSize: 20, lineHeight: 26 },
});
