import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, showRefusedWords } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';
import { normalizeEvent } from '../events/normalizeEvent';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';
import type { Profile, Row } from '../records';

export type SharedRoute = Row<'routes'> & {
  profiles: Pick<Profile, 'username' | 'avatar_url'> | null;
  /** Whether the viewer has joined the route. */
  is_joined: boolean;
};

const MAX_POPULAR = 5;

export const RouteManager = {
  /** Returns the most joined routes; undefined if the request fails. */
  async fetchPopular(userId: string | null): Promise<SharedRoute[] | undefined> {
    // RLS limits the joined rows to the viewer's own.
    const joinedColumns = userId ? ', route_joins(active)' : '';
    const rows = await callRead('RouteManager.fetchPopular', () =>
      backendClient
        .from('routes')
        .select(`*, profiles(username, avatar_url)${joinedColumns}`)
        .eq('active', true)
        .eq('stands_last', false)
        .order('join_count', { ascending: false })
        .order('id')
        .limit(MAX_POPULAR),
    );
    return (rows as unknown as (SharedRoute & { route_joins?: { active: boolean }[] })[] | undefined)?.map(
      ({ route_joins = [], ...route }) => ({ ...route, is_joined: route_joins.some(({ active }) => active) }),
    );
  },

  /** Joins a route. The database updates its join count. */
  join: (routeId: string, userId: string): Promise<boolean> =>
    callWrite('RouteManager.join', () =>
      backendClient.rpc('join_route', { p_route_id: routeId, p_user_id: userId }),
    ),

  leave: (routeId: string, userId: string): Promise<boolean> =>
    callWrite('RouteManager.leave', () =>
      backendClient.rpc('leave_route', { p_route_id: routeId, p_user_id: userId }),
    ),

  async createRoute(
    userId: string,
    title: string,
    description?: string | null,
    color = '#00f2ff',
  ): Promise<Row<'routes'> | null> {
    const { data: route = null } = await callStore(
      'RouteManager.createRoute',
      () =>
        backendClient
          .from('routes')
          .insert({ id: newId(), user_id: userId, title, description, color })
          .select()
          .single(),
      { attempts: 1 },
    ).then(showRefusedWords);
    if (route) invalidate('route', { userId });
    return route;
  },

  async addStep(
    routeId: string,
    eventId: string,
    stepOrder: number,
    arrivalTime: string | null = null,
  ): Promise<boolean> {
    const isStored = await callWrite(
      'RouteManager.addStep',
      () =>
        backendClient
          .from('route_steps')
          .insert({ route_id: routeId, event_id: eventId, step_order: stepOrder, arrival_time: arrivalTime }),
      { attempts: 1 },
    );
    if (isStored) invalidate('routeStep', { routeId });
    return isStored;
  },

  /** Returns the route's steps in order, with their events. */
  async getJourney(routeId: string) {
    const steps = await cachedRead(queryKey('journey', routeId), async () => {
      const rows = await callRead('RouteManager.getJourney', () =>
        backendClient
          .from('route_steps')
          .select('*, event:events(*)')
          .eq('route_id', routeId)
          .order('step_order'),
      );
      return rows?.map((step) => ({ ...step, event: normalizeEvent(step.event) }));
    });
    return steps ?? [];
  },

  async getUserRoutes(userId: string): Promise<Row<'routes'>[]> {
    const routes = await cachedRead(queryKey('routes', userId), () =>
      callRead('RouteManager.getUserRoutes', () =>
        backendClient
          .from('routes')
          .select('*')
          .eq('user_id', userId)
          .order('created_at', { ascending: false }),
      ),
    );
    return routes ?? [];
  },
};
