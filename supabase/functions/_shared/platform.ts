/** Deno APIs used by the functions. */
declare const Deno: {
  env: { get(name: string): string | undefined };
  serve(handler: (request: Request) => Response | Promise<Response>): void;
};

export const envVar = (name: string) => Deno.env.get(name) ?? '';

export const jsonResponse = (body: unknown, status = 200) =>
  new Response(JSON.stringify(body), {
    status,
    headers: {
      'content-type': 'application/json',
      'access-control-allow-origin': '*',
      'access-control-allow-headers': 'authorization, apikey, content-type, x-client-info, x-region',
    },
  });

/** Handles CORS preflight requests and hides the details of errors from the client. */
export function serve(handler: (request: Request) => Promise<Response>) {
  Deno.serve(async (request) => {
    if (request.method === 'OPTIONS') return jsonResponse({});
    try {
      return await handler(request);
    } catch (error) {
      console.error('[function]', (error as Error).message);
      return jsonResponse({ error: 'The request could not be completed' }, 500);
    }
  });
}

/**
 * Returns a key from the JSON list of newer Supabase projects, or from the single-key variable of older ones.
 */
function projectKey(listVariable: string, singleKeyVariable: string): string {
  const keys: Record<string, string> = JSON.parse(envVar(listVariable) || '{}');
  return keys.default ?? Object.values(keys)[0] ?? envVar(singleKeyVariable);
}
const publicKey = () => projectKey('SUPABASE_PUBLISHABLE_KEYS', 'SUPABASE_ANON_KEY');
const serviceKey = () => projectKey('SUPABASE_SECRET_KEYS', 'SUPABASE_SERVICE_ROLE_KEY');

/**
 * Omits the `authorization` header for newer Supabase keys: they aren't JWTs, and would be rejected there.
 */
const keyHeaders = (key: string) => ({
  apikey: key,
  ...(key.split('.').length === 3 && { authorization: `Bearer ${key}` }),
});

const bearerToken = (request: Request) =>
  request.headers.get('authorization')?.replace(/^Bearer /i, '') ?? '';

const callerHeaders = (caller: Request) => ({
  apikey: publicKey(),
  authorization: `Bearer ${bearerToken(caller)}`,
});

async function sendRequest(
  authHeaders: Record<string, string>,
  method: string,
  path: string,
  body?: unknown,
) {
  const response = await fetch(`${envVar('SUPABASE_URL')}${path}`, {
    method,
    headers: { ...authHeaders, 'content-type': 'application/json' },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
  const text = await response.text();
  if (!response.ok) throw new Error(`${method} ${path.split('?')[0]} answered ${response.status}`);
  return text ? JSON.parse(text) : null;
}

/** Sends a request with the service key, which bypasses RLS. */
export const requestAsService = (method: string, path: string, body?: unknown) =>
  sendRequest(keyHeaders(serviceKey()), method, path, body);

/** Reads with the public key, as a signed-out user. */
export const readWithPublicKey = (path: string) => sendRequest(keyHeaders(publicKey()), 'GET', path);

/** Calls a database function as the user who sent the request. */
export const callRpcAsUser = (caller: Request, name: string, args: unknown) =>
  sendRequest(callerHeaders(caller), 'POST', `/rest/v1/rpc/${name}`, args);

const PAGE_SIZE = 100;

/** Deletes the files listed by a database function, page by page; returns their number. */
export async function deleteListedFiles(listFunction: string) {
  let removed = 0;
  for (;;) {
    const files: { bucket_id: string; name: string }[] = await requestAsService(
      'POST',
      `/rest/v1/rpc/${listFunction}`,
      {
        p_limit: PAGE_SIZE,
      },
    );
    const before = removed;
    for (const bucket of new Set(files.map((file) => file.bucket_id))) {
      const prefixes = files.filter((file) => file.bucket_id === bucket).map(({ name }) => name);
      const deletedFiles: unknown[] = await requestAsService('DELETE', `/storage/v1/object/${bucket}`, {
        prefixes,
      });
      removed += deletedFiles.length;
    }
    if (files.length < PAGE_SIZE || removed === before) return removed;
  }
}

/** Moves the files listed by a database function, page by page; returns their number. */
export async function moveListedFiles(listFunction: string) {
  let movedCount = 0;
  for (;;) {
    const files: { bucket_id: string; name: string; to_bucket: string; to_name: string }[] =
      await requestAsService('POST', `/rest/v1/rpc/${listFunction}`, { p_limit: PAGE_SIZE });
    const before = movedCount;
    for (const file of files) {
      const done = await requestAsService('POST', '/storage/v1/object/move', {
        bucketId: file.bucket_id,
        sourceKey: file.name,
        destinationBucket: file.to_bucket,
        destinationKey: file.to_name,
      }).catch((error) => console.error('[files]', error.message));
      if (done) movedCount++;
    }
    if (files.length < PAGE_SIZE || movedCount === before) return movedCount;
  }
}

/** Returns whether the request carries the scheduler's secret. */
export const isSchedulerRequest = (request: Request) =>
  envVar('JOBS_SECRET') !== '' && request.headers.get('x-jobs-secret') === envVar('JOBS_SECRET');

/** Returns the user of the request's access token, verified by the auth server, or null. */
export async function fetchSignedInUser(request: Request): Promise<{ id: string } | null> {
  const headers = callerHeaders(request);
  const response = await fetch(`${envVar('SUPABASE_URL')}/auth/v1/user`, { headers });
  return response.ok ? response.json() : null;
}
