-- What stands above the fold of an event's page while it runs, in one request.
set search_path = public, extensions;

-- As the caller sees it: guests learn how many were let in, and no names.
create function event_tonight(p_event_id uuid) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  counts jsonb := public.event_counts(p_event_id);
  arrivals jsonb;
begin
  if auth.uid() is not null then
    select jsonb_agg(a) into arrivals from public.recent_arrivals(p_event_id) a;
  end if;
  return jsonb_build_object(
    'door', counts -> 'door',
    'came', counts -> 'came',
    'arrivals', coalesce(arrivals, '[]'),
    'playing', (
      select to_jsonb(act) from (
        select n.id, n.artist_name, n.song_title, n.started_at, n.lineup_id from public.event_now_playing n
        where n.event_id = p_event_id and n.is_active) act),
    'moments', (select coalesce(jsonb_agg(m), '[]') from public.moments_at(p_event_id) m));
end $$;
revoke execute on function event_tonight from public, anon, authenticated;
grant execute on function event_tonight to anon, authenticated, service_role;
