import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { IconButton } from '../../../ui/IconButton';
import { ListRow } from '../../../ui/ListRow';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import type { FindMe } from './useFindMe';

const NOBODY = { name: '', age: '', relationship: '' };
const MOST = 20;

export function Siblings({ form }: { form: FindMe }) {
  const { siblings, setSiblings } = form;
  const [added, setAdded] = useState<typeof NOBODY | null>(null);
  const set = (change: Partial<typeof NOBODY>) => setAdded((now) => ({ ...(now ?? NOBODY), ...change }));
  const add = () => {
    if (!added?.name.trim()) return;
    const { name, age, relationship } = added;
    setSiblings([
      ...siblings,
      { name: name.trim(), age: Number(age) || 0, relationship: relationship.trim() },
    ]);
    setAdded(null);
  };
  return (
    <View style={styles.group}>
      <Text variant="over">Siblings</Text>
      {siblings.map((one, at) => (
        <ListRow
          key={`${one.name} ${at}`}
          title={one.age ? `${one.name}, ${one.age}` : one.name}
          caption={one.relationship}
          end={
            <IconButton
              kind="plain"
              icon="x"
              iconSize={18}
              label={`Remove ${one.name}`}
              onPress={() => setSiblings(siblings.filter((_, other) => other !== at))}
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
            <Button kind="secondary" label="Cancel" onPress={() => setAdded(null)} style={styles.fill} />
            <Button kind="soft" label="Add" disabled={!added.name.trim()} onPress={add} style={styles.fill} />
          </View>
        </>
      ) : (
        siblings.length < MOST && (
          <Button kind="secondary" icon="plus" label="Add sibling" wide onPress={() => setAdded(NOBODY)} />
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
