import { Button } from '../../ui/Button';
import type { Hub } from '../hub/hub';
import { InfoCard } from '../hub/InfoCard';

/** In place of figures that a first mission would bring. */
export const NoMissions = ({ hub, text }: { hub: Hub; text: string }) => (
  <>
    <InfoCard icon="target" title="No Missions running" text={text} />
    <Button kind="secondary" icon="target" label="LAUNCH MISSION" onPress={() => hub.open('mission', {})} />
  </>
);
