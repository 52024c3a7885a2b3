import { readPassportStamps } from '../../data/events/stamps';
import { queryKey } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { StampGrid } from '../../eventkit/StampGrid';
import type { ProfileSlotProps } from '../../shell/slots';
import { ListStates } from '../../ui/ListStates';
import { EmptyListCard } from './EmptyListCard';

/** Stamps for each event that admitted the user. */
export function OwnPassport({ userId, refreshKey }: ProfileSlotProps) {
  const key = queryKey('own_list', userId, 'passport');
  const { state, value, reload } = useRead(
    userId,
    () => cachedRead(`${key}:${refreshKey}`, () => readPassportStamps(userId)),
    `${refreshKey} ${useCacheRevision(key)}`,
  );
  return (
    <ListStates
      state={state}
      label="Passport"
      onRetry={reload}
      empty={
        <EmptyListCard
          icon="award"
          title="Your Voru Passport is empty!"
          text="Attend events and scan your ticket at the door to collect physical stamp stickers here."
        />
      }
    >
      {!!value?.length && <StampGrid stamps={value} size={80} />}
    </ListStates>
  );
}
