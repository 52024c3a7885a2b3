import { backendClient, backendServices } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { log } from '../../core/log';
import type { RpcResult } from '../records';

/** Reported content that waits for a moderator, identified by type and ID. */
export interface ModerationItem {
  type: string;
  id: string;
  label: string;
  reports: number;
  lastReported: string | null;
  /** "Spam or fake event (9) · Other (1)" */
  reasons: string | null;
  /** Comments of the reporters, one per line. */
  details: string | null;
  /** Start of a reported event. */
  startsAt: string | null;
}

const toModerationItem = (row: RpcResult<'get_moderation_queue'>[number]): ModerationItem => ({
  type: row.content_type,
  id: row.content_id,
  label: row.label,
  reports: Number(row.reports) || 0,
  lastReported: row.last_reported,
  reasons: row.reasons,
  details: row.details,
  startsAt: row.starts_at,
});

/** Returns the queue in order of priority; undefined if the request fails. */
export async function getModerationQueue(): Promise<ModerationItem[] | undefined> {
  const rows = await callRead('moderation.getModerationQueue', () =>
    backendClient.rpc('get_moderation_queue'),
  );
  return rows?.map(toModerationItem);
}

export type ModerationDecision = 'restore' | 'remove';

/**
 * Returns "decided" if the content has already been decided, "complained" if new reports arrived after
 * `lastReportAt`. `lastReportAt` is the time of the last report that the moderator read; null if there was
 * none.
 */
export async function moderateContent(
  type: string,
  id: string,
  action: ModerationDecision,
  lastReportAt?: string | null,
): Promise<'stored' | 'decided' | 'complained' | 'failed'> {
  if (!type || !id || !['restore', 'remove'].includes(action)) return 'failed';
  const { error } = await backendClient.rpc('moderate_content', {
    p_type: type,
    p_id: id,
    p_action: action,
    p_seen: lastReportAt === null ? '1970-01-01' : lastReportAt,
  });
  if (!error) return 'stored';
  if (error.details === 'complained since') return 'complained';
  if (error.code === '22023') return 'decided';
  log.error('moderation.moderateContent', error);
  return 'failed';
}

const toDataUrl = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });

const toMedia = (uri: string) => ({ uri, isVideo: /\.(mp4|m4v|mov|webm)\b/i.test(uri) });

/**
 * Returns the file's URL. Published files have a public one; removed files can only be downloaded by
 * moderators.
 */
async function readReportedFile(urlOrPath: string) {
  if (/^https?:/.test(urlOrPath)) return toMedia(urlOrPath);
  const [bucket, ...names] = urlOrPath.split('/');
  const files = (await backendServices()).storage.from(bucket);
  const name = names.join('/');
  if (bucket !== 'held') return toMedia(files.getPublicUrl(name).data.publicUrl);
  const { data, error } = await files.download(name);
  if (error) throw error;
  return { uri: await toDataUrl(data), isVideo: data.type.startsWith('video') };
}

export interface ReportedContent {
  words: string | null;
  files: { uri: string; isVideo: boolean }[];
  /** Null if the author's account is deleted. */
  author: { id: string; name: string } | null;
}

/** Returns the content as it was when it was reported; null if it has been decided meanwhile. */
export async function readReportedContent(
  type: string,
  id: string,
): Promise<ReportedContent | null | undefined> {
  const rows = await callRead('moderation.readReportedContent', () =>
    backendClient.rpc('reported_content', { p_type: type, p_id: id }),
  );
  if (!rows) return undefined;
  const [row] = rows;
  if (!row) return null;
  const { words, pictures, author_id, author_name } = row;
  return {
    words,
    files: await Promise.all(pictures.map(readReportedFile)),
    author: author_id && author_name ? { id: author_id, name: author_name } : null,
  };
}
