/*
 * Shows a closed section with fixed texts; it takes no props and reads no data, so its content
 * doesn't depend on the user.
 */
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { Text } from '../../ui/Text';

/** Placeholder: Pathfinder badges can't be earned yet. */
export default function PathfinderBadges() {
  return (
    <CollapsibleSection title="Pathfinder Badges" icon="map" defaultOpen={false}>
      <Text variant="caption">Recognitions for your movement patterns</Text>
      <Text variant="cardBody" color="muted">
        No Pathfinder badges earned yet. Keep exploring!
      </Text>
    </CollapsibleSection>
  );
}
