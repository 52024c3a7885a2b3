import { readStamps } from '../../data/events/stamps';
import { keyOf } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { StampGrid } from '../../eventkit/StampGrid';
import type { OwnSection } from '../../shell/slots';
import { ListStates } from '../../ui/ListStates';
import { EmptyCard } from './EmptyCard';

/** A stamp for each door the person came through. */
export function Passport({ userId, turn }: OwnSection) {
  const key = keyOf('own_list', userId, 'passport');
  const { state, value, reload } = useRead(
    userId,
    () => cachedRead(`${key}:${turn}`, () => readStamps(userId)),
    `${turn} ${useOutdated(key)}`,
  );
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
