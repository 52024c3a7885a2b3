/*
 * Supplies the two entry cards of the missions page: one opens the form for staged offers, the
 * other fills the place of an empty mission list.
 */
import { EmptyState } from '../../ui/EmptyState';
import type { BusinessHub } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';

/** Opens the form that creates up to three offers at once. */
export const StagePlaybookCard = ({ hub }: { hub: BusinessHub }) => (
  <InfoCard
    icon="layers"
    title="Stage Playbook"
    text="Set one offer for before, during & after — published in a tap."
    onPress={() => hub.open('stages', {})}
  />
);

/**
 * The empty parameters carry no mission, so the form opens as a new mission and not as an edit.
 */
export const FirstMissionPrompt = ({ hub }: { hub: BusinessHub }) => (
  <EmptyState
    icon="target"
    title="No Missions running"
    message="Launch your first Mission to start reaching The Crowd."
    action={{ label: 'LAUNCH MISSION', icon: 'target', onPress: () => hub.open('mission', {}) }}
    style={{ paddingVertical: 20 }}
  />
);
