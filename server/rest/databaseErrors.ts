import type { Role } from '../callers';
import { ApiError } from '../errors';

/** A name missing from the catalogue. The schema may have changed, so the catalogue is read again. */
export class UnknownNameError extends ApiError {}

interface DatabaseError {
  code: string;
  message: string;
  detail?: string;
  hint?: string;
  severity: string;
}

const isDatabaseError = (error: unknown): error is DatabaseError =>
  typeof (error as DatabaseError)?.severity === 'string' && (error as DatabaseError).code?.length === 5;

/** HTTP status by SQLSTATE prefix; the first match counts. */
const STATUS_BY_CODE: [start: string, status: number][] = [
  ['23503', 409],
  ['23505', 409],
  ['25006', 405],
  ['42883', 404],
  ['42P01', 404],
  ['42P17', 500],
  ['P0001', 400],
  ['08', 503],
  ['09', 500],
  ['0L', 403],
  ['0P', 403],
  ['25', 500],
  ['28', 403],
  ['2D', 500],
  ['38', 500],
  ['39', 500],
  ['3B', 500],
  ['40', 500],
  ['53', 503],
  ['54', 413],
  ['55', 500],
  ['57', 500],
  ['58', 500],
  ['F0', 500],
  ['P0', 500],
  ['XX', 500],
];

/** Converts database errors to API errors; returns other errors unchanged. */
export function toApiError(error: unknown, role: Role): unknown {
  if (!isDatabaseError(error)) return error;
  const { code, message, detail, hint } = error;
  const status =
    code === '42501'
      ? role === 'anon'
        ? 401
        : 403
      : (STATUS_BY_CODE.find(([start]) => code.startsWith(start))?.[1] ?? 400);
  return new ApiError(status, { code, message, details: detail ?? null, hint: hint ?? null });
}
