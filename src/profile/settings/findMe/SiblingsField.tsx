import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { IconButton } from '../../../ui/IconButton';
import { ListRow } from '../../../ui/ListRow';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import type { FindMeForm } from './useFindMeForm';

const MAX_SIBLINGS = 20;

export function SiblingsField({ form }: { form: FindMeForm }) {
  const { siblings, setSiblings, newSibling: added, setNewSibling: set, endSibling } = form;
  return (
    <View style={styles.group}>
      <Text variant="over">Siblings</Text>
      {siblings.map((sibling, index) => (
        <ListRow
          key={`${sibling.name} ${index}`}
          title={sibling.age ? `${sibling.name}, ${sibling.age}` : sibling.name}
          caption={sibling.relationship}
          end={
            <IconButton
              kind="plain"
              icon="x"
              iconSize={18}
              label={`Remove ${sibling.name}`}
              onPress={() => setSiblings(siblings.filter((_, otherIndex) => otherIndex !== index))}
            />
          }
        />
      ))}
      {added ? (
        <>
          <TextField
            label="Name"
            value={added.name}
            onChangeText={(name) => set({ name })}
            maxLength={60}
            autoFocus
          />
          <View style={styles.row}>
            <TextField
              label="Age"
              value={added.age}
              onChangeText={(age) => set({ age: age.replace(/\D/g, '').slice(0, 3) })}
              keyboardType="number-pad"
              style={styles.fill}
            />
            <TextField
              label="Relationship"
              placeholder="e.g. sister"
              value={added.relationship}
              onChangeText={(relationship) => set({ relationship })}
              maxLength={40}
              style={styles.wide}
            />
          </View>
          <View style={styles.row}>
            <Button kind="secondary" label="Cancel" onPress={() => endSibling(false)} style={styles.fill} />
            <Button
              kind="soft"
              label="Add"
              disabled={!added.name.trim()}
              onPress={() => endSibling(true)}
              style={styles.fill}
            />
          </View>
        </>
      ) : (
        siblings.length < MAX_SIBLINGS && (
          <Button kind="secondary" icon="plus" label="Add sibling" wide onPress={() => set({})} />
        )
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: SPACING.sm, marginTop: SPACING.sm },
  row: { flexDirection: 'row', gap: SPACING.sm },
  fill: { flex: 1 },
  wide: { flex: 2 },
});
