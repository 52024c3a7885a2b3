/*
 * Keeps the wording, colour and icon of the team roles in one table, whose `Record` type makes a
 * role without an entry a compile error.
 */
import type { EventRole } from '../../data/events/eventRoles';

interface TeamRole {
  label: string;
  description: string;
  color: string;
  icon: string;
  material?: boolean;
}

/** In display order. */
export const TEAM_ROLES: Record<EventRole, TeamRole> = {
  co_host: { label: 'Co-Host', description: 'Full management access', color: '#f59e0b', icon: 'star' },
  moderator: {
    label: 'Moderator',
    description: 'Manage chat & check-ins',
    color: '#3b82f6',
    icon: 'shield',
  },
  scanner: {
    label: 'Scanner',
    description: 'Scan tickets at the door',
    color: '#10b981',
    icon: 'line-scan',
    material: true,
  },
  vip_manager: {
    label: 'VIP Manager',
    description: 'Approve VIP bookings',
    color: '#8b5cf6',
    icon: 'award',
  },
};

/**
 * Follows the order written above, from `co_host` to `vip_manager`. The cast is needed because
 * `Object.keys` is typed as `string[]`.
 */
export const TEAM_ROLE_KEYS = Object.keys(TEAM_ROLES) as EventRole[];
