import { json, serve, setting, signedInUser } from '../_shared/platform.ts';

serve(async (request) => {
  if (!(await signedInUser(request))) return json({ error: 'Sign in first' }, 401);
  const id = setting('MUSIC_CLIENT_ID');
  const secret = setting('MUSIC_CLIENT_SECRET');
  const address = setting('MUSIC_TOKEN_URL');
  if (!id || !secret || !address) return json({ error: 'Music search is not set up' }, 503);
  const answer = await fetch(address, {
    method: 'POST',
    headers: {
      authorization: `Basic ${btoa(`${id}:${secret}`)}`,
      'content-type': 'application/x-www-form-urlencoded',
    },
    body: 'grant_type=client_credentials',
  });
  if (!answer.ok) return json({ error: 'The music catalogue did not answer' }, 502);
  const { access_token, expires_in } = (await answer.json()) as { access_token: string; expires_in: number };
  return json({ access_token, expires_in });
});
