/*
 * Lists the fixtures by round and, where there is enough width, puts the standings table beside
 * them. The measured width decides between one pane, two panes with short names and two panes with
 * full names. Two ids in state control the forms: a fresh id opens the sheet for a new fixture,
 * and the id of a pressed row opens its score sheet. The sheets get the shared match day state, so
 * they work on the same data as the list.
 */
import { useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { newId } from '../../core/text/ids';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyListMessage } from '../../ui/form/EmptyListMessage';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { AddFixtureSheet } from './AddFixtureSheet';
import { FixtureRow } from './FixtureRow';
import { MatchTabHeader } from './MatchTabHeader';
import { groupByRound, participantNoun } from './matchRounds';
import { ScoreboardTab } from './ScoreboardTab';
import { ScoreSheet } from './ScoreSheet';
import type { MatchDayTabProps } from './useMatchDay';

/** Minimum width of a standings table with up to eight columns. */
const TABLE_WIDTH = 304;
/** Minimum width of a standings table with more columns. */
const WIDE_TABLE_WIDTH = 340;
/**
 * Together with the table width this sets the point where two panes begin: 236 + 304 = 540, or 576
 * with the wide table.
 */
const MIN_FIXTURES_WIDTH = 236;
const MIN_FULL_NAMES_WIDTH = 760;

/** All matches of the event, running ones first. A tap opens the score form. */
export function FixturesTab({ day }: MatchDayTabProps) {
  const { fixtures, teams } = day;
  // Starts at 0, so the first render uses one pane until onLayout reports the real width.
  const [width, setWidth] = useState(0);
  /** Id of the match being added. */
  const [newFixture, setNewFixture] = useState<string | null>(null);
  /** Id of the match whose score form is open. */
  const [openId, setOpenId] = useState<string | null>(null);
  /** Closes the form only if it still shows this match: a slow save may finish after another was opened. */
  const clearIfOpen = (id: string) => (now: string | null) => (now === id ? null : now);
  const all = fixtures.value ?? [];
  // Looks the match up in the current list on each render, so an open score sheet receives
  // reloaded data. If the match is gone from the list, the sheet disappears with it.
  const open = all.find(({ id }) => id === openId);
  // While the teams aren't loaded the count is taken as 2, so the hint to add participants appears
  // only when fewer than two are known.
  const hasTeams = (teams.value?.length ?? 2) > 1;
  // Eight columns still use 304; the ninth switches to 340.
  const tableWidth = (day.meta.table_columns?.length ?? 0) > 8 ? WIDE_TABLE_WIDTH : TABLE_WIDTH;
  const isTwoPane = width >= MIN_FIXTURES_WIDTH + tableWidth;
  // With the normal table, a width of 600 gives two panes with short names and a table of fixed
  // width. At 800 the names are written in full and both panes share the space equally.
  const isShort = isTwoPane && width < MIN_FULL_NAMES_WIDTH;
  return (
    <View
      onLayout={({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width)}
      style={isTwoPane && styles.beside}
    >
      <View style={isTwoPane && styles.half}>
        <MatchTabHeader title="Fixtures" count={fixtures.value?.length}>
          <Button
            kind="small"
            icon="plus"
            label={isShort ? 'Add' : 'Add Fixture'}
            accessibilityLabel="Add Fixture"
            onPress={() => setNewFixture(newId())}
          />
        </MatchTabHeader>
        <ListStates
          state={fixtures.state}
          label="Fixtures"
          onRetry={fixtures.reload}
          empty={
            <EmptyListMessage
              emoji="📅"
              message={
                hasTeams
                  ? 'No fixtures yet — who plays first?'
                  : `Add at least 2 ${participantNoun(day.meta).toLowerCase()}s first`
              }
            />
          }
        >
          {groupByRound(all).map(({ name, matches }) => (
            <View key={name} style={styles.round}>
              <Text variant="over" role="heading">
                {name}
              </Text>
              <View role="list" aria-label={name}>
                {matches.map((match, index) => (
                  <FixtureRow
                    key={match.id}
                    match={match}
                    isFirst={index === 0}
                    isShort={isShort}
                    onOpen={setOpenId}
                  />
                ))}
              </View>
            </View>
          ))}
        </ListStates>
      </View>
      {isTwoPane && (
        <View style={isShort ? { width: tableWidth } : styles.half}>
          <ScoreboardTab day={day} />
        </View>
      )}
      {newFixture && (
        <AddFixtureSheet
          key={newFixture}
          id={newFixture}
          day={day}
          onClose={() => setNewFixture(clearIfOpen(newFixture))}
        />
      )}
      {open && (
        <ScoreSheet key={open.id} day={day} match={open} onClose={() => setOpenId(clearIfOpen(open.id))} />
      )}
    </View>
  );
}

/**
 * minWidth 0 lets a pane shrink below the width of its content, so long names can't push the other
 * pane out of the row.
 */
const styles = StyleSheet.create({
  beside: { flexDirection: 'row', gap: SPACING.lg },
  half: { flex: 1, minWidth: 0 },
  round: { marginTop: SPACING.md },
});
