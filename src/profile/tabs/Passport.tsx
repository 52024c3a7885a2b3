import { readStamps } from '../../data/events/stamps';
import { useRead } from '../../data/kit/useRead';
import { StampGrid } from '../../eventkit/StampGrid';
import type { OwnSection } from '../../shell/slots';
import { ListStates } from '../../ui/ListStates';
import { EmptyCard } from './EmptyCard';

/** A stamp for each door the person came through. */
export function Passport({ userId, turn }: OwnSection) {
  const { state, value, reload } = useRead(userId, () => readStamps(userId), String(turn));
  return (
    <ListStates
      state={state}
      label="Passport"
      onRetry={reload}
      empty={
        <EmptyCard
          icon="award"
          title="Your Voru Passport is empty!"
          line="Attend events and scan your ticket at the door to collect physical stamp stickers here."
        />
      }
    >
      {!!value?.length && <StampGrid stamps={value} size={80} />}
    </ListStates>
  );
}
