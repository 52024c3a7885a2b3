/*
 * Shows the collected stamps, or a notice for members only when the viewer is signed out. The
 * stamps are loaded by the parent, which also supplies the retry.
 */
import { StyleSheet } from 'react-native';
import type { PassportStamp } from '../../data/events/stamps';
import { StampGrid } from '../../eventkit/StampGrid';
import { MembersOnly } from '../../shell/MembersOnly';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates, type LoadState } from '../../ui/ListStates';

interface Props {
  stamps: { state: LoadState; value: PassportStamp[] | undefined; reload: () => void };
  isSignedOut: boolean;
}

/** Stamps for the events that the person attended. */
export function PassportTab({ stamps: { state, value = [], reload }, isSignedOut }: Props) {
  // Checked before the load state, so a signed-out viewer sees neither stamps nor a loading or
  // error display.
  if (isSignedOut)
    return (
      <MembersOnly
        icon="award"
        message="Where people have been is shown to those who are signed in."
        style={styles.empty}
      />
    );
  // `value` defaults to an empty list, so the grid is left out both before the stamps arrive and
  // when there are none.
  return (
    <ListStates
      state={state}
      label="Passport"
      onRetry={reload}
      empty={
        <EmptyState
          icon="award"
          title="Passport is empty!"
          message="This Raroz has not collected any stamps yet."
          style={styles.empty}
        />
      }
    >
      {value.length > 0 && <StampGrid stamps={value} />}
    </ListStates>
  );
}

const styles = StyleSheet.create({ empty: { paddingVertical: SPACING.lg } });
