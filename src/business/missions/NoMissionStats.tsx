import { Button } from '../../ui/Button';
import type { BusinessHub } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';

/** Shown instead of stats until the first mission exists. */
export const NoMissionStats = ({ hub, text }: { hub: BusinessHub; text: string }) => (
  <>
    <InfoCard icon="target" title="No Missions running" text={text} />
    <Button kind="secondary" icon="target" label="LAUNCH MISSION" onPress={() => hub.open('mission', {})} />
  </>
);
