import type { Context } from 'hono';

/**
 * An error response in the hosted platform's format: the app's retry logic reads status, code and message.
 */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly body: {
      code?: string;
      message: string;
      details?: string | object[] | null;
      hint?: string | null;
      [more: string]: unknown;
    },
  ) {
    super(body.message);
  }
}

/** Returns the request body as a JSON object. */
export async function readJsonObject(context: Context): Promise<Record<string, unknown>> {
  const value = await context.req.json().catch(() => null);
  if (value && typeof value === 'object') return value;
  throw new ApiError(400, { code: 'bad_json', message: 'Could not parse request body as JSON' });
}
