import { backendClient } from '../../core/backend/backendClient';
import { dataOf } from '../kit/dataOf';

const POST =
  'id, body, created_at, likes, user_id, profiles(id, username, avatar_url, display_name, writing_style)';
const REPLY = `${POST}, parent_id` as const;

/** Echoes of the whole city, which belong to no event. All raise the backend's error. */
export const PulseFeedManager = {
  fetchPulseFeed: (page = 0, size = 20) =>
    dataOf(
      backendClient
        .from('echoes')
        .select(POST)
        .is('event_id', null)
        .is('parent_id', null)
        .order('created_at', { ascending: false })
        .range(page * size, (page + 1) * size - 1),
    ),

  postPulseEcho: (userId: string, body: string) =>
    dataOf(
      backendClient.from('echoes').insert({ user_id: userId, body, event_id: null }).select(POST).single(),
    ),

  fetchReplies: (postId: string) =>
    dataOf(backendClient.from('echoes').select(REPLY).eq('parent_id', postId).order('created_at')),

  postReply: (userId: string, postId: string, body: string) =>
    dataOf(
      backendClient
        .from('echoes')
        .insert({ user_id: userId, parent_id: postId, body, event_id: null })
        .select(REPLY)
        .single(),
    ),
};
