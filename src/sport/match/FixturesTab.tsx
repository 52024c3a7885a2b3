import { useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { newId } from '../../core/text/ids';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Nothing } from '../../ui/form/Nothing';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { AddFixture } from './AddFixture';
import { FixtureRow } from './FixtureRow';
import { nounOf, roundsOf } from './rounds';
import { ScoreboardTab } from './ScoreboardTab';
import { ScoreSheet } from './ScoreSheet';
import { TabHead } from './TabHead';
import type { OfMatchDay } from './useMatchDay';

/** The narrowest table of eight columns, and of more; where both have room, they share it. */
const TABLE = 304;
const WIDE_TABLE = 340;
const FIXTURES = 236;
const SHARED = 760;

/** All matches of the event, what is played now at the top; a tap opens the score. */
export function FixturesTab({ day }: OfMatchDay) {
  const { fixtures, teams } = day;
  const [width, setWidth] = useState(0);
  /** The fixture that is being added, and the one whose score is open. */
  const [newFixture, setNewFixture] = useState<string | null>(null);
  const [openId, setOpenId] = useState<string | null>(null);
  /** A slow save may end when another one is open already. */
  const without = (id: string) => (now: string | null) => (now === id ? null : now);
  const all = fixtures.value ?? [];
  const open = all.find(({ id }) => id === openId);
  const hasTeams = (teams.value?.length ?? 2) > 1;
  const table = (day.meta.table_columns?.length ?? 0) > 8 ? WIDE_TABLE : TABLE;
  const isBeside = width >= FIXTURES + table;
  const isShort = isBeside && width < SHARED;
  return (
    <View
      onLayout={({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width)}
      style={isBeside && styles.beside}
    >
      <View style={isBeside && styles.half}>
        <TabHead title="Fixtures" count={fixtures.value?.length}>
          <Button
            kind="small"
            icon="plus"
            label={isShort ? 'Add' : 'Add Fixture'}
            accessibilityLabel="Add Fixture"
            onPress={() => setNewFixture(newId())}
          />
        </TabHead>
        <ListStates
          state={fixtures.state}
          label="Fixtures"
          onRetry={fixtures.reload}
          empty={
            <Nothing
              sign="📅"
              line={
                hasTeams
                  ? 'No fixtures yet — who plays first?'
                  : `Add at least 2 ${nounOf(day.meta).toLowerCase()}s first`
              }
            />
          }
        >
          {roundsOf(all).map(({ name, matches }) => (
            <View key={name} style={styles.round}>
              <Text variant="over" role="heading">
                {name}
              </Text>
              <View role="list" aria-label={name}>
                {matches.map((match, at) => (
                  <FixtureRow
                    key={match.id}
                    match={match}
                    isFirst={at === 0}
                    isShort={isShort}
                    onOpen={setOpenId}
                  />
                ))}
              </View>
            </View>
          ))}
        </ListStates>
      </View>
      {isBeside && (
        <View style={isShort ? { width: table } : styles.half}>
          <ScoreboardTab day={day} />
        </View>
      )}
      {newFixture && (
        <AddFixture
          key={newFixture}
          id={newFixture}
          day={day}
          onClose={() => setNewFixture(without(newFixture))}
        />
      )}
      {open && (
        <ScoreSheet key={open.id} day={day} match={open} onClose={() => setOpenId(without(open.id))} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  beside: { flexDirection: 'row', gap: SPACING.lg },
  half: { flex: 1, minWidth: 0 },
  round: { marginTop: SPACING.md },
});
