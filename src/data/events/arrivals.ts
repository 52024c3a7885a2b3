import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

/** Who was let in last, of those whom the viewer may know there. */
export const readArrivals = (eventId: string) =>
  callRead('readArrivals', () => backendClient.rpc('recent_arrivals', { p_event_id: eventId }));
