import { FeedManager } from '../../data/events/feedManager';
import { useRead } from '../../data/kit/useRead';
import { useStanding } from '../../eventkit/eventStore';
import { openEventById } from '../../shell/openEventById';
import { Button } from '../../ui/Button';

/** Leads on from a night that is over or off, unless the next one is off too. */
export function NextDate({ id }: { id: string }) {
  const isStanding = useStanding();
  const { value: next } = useRead(id, () => FeedManager.fetchSingle(id));
  if (next === null || (next && !isStanding(next))) return null;
  return <Button wide icon="arrow-right" label="See the next date" onPress={() => void openEventById(id)} />;
}
