-- What a crowd votes on at an event, read as numbers: who chose what stays with the database.
set search_path = public, extensions;

-- How many chose each option on the programme.
create function app.poll_totals(p_poll public.event_polls) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_object_agg(option, coalesce(jsonb_array_length(p_poll.votes -> option), 0))
  from jsonb_array_elements_text(p_poll.options) option
$$;

-- What is asked at an event, the newest first. Each poll stands where it was asked: on the programme (`totals`, and the caller's
-- own `choice`) or on the polls tab (`vote_counts`, and the caller's own `picks`); `is_mine` says whether it is the caller's. The title of its slot is null for the event as a
-- whole. Whose maker has left is known by its slot or its votes.
create function event_poll_results(p_event_id uuid)
returns table (
  id uuid, question text, options jsonb, on_programme boolean, slot_title text, totals jsonb, choice text, vote_counts integer[], picks jsonb,
  allow_multi_choice boolean, ends_at timestamptz, is_mine boolean
)
language sql stable security definer set search_path = '' as $$
  select p.id, p.question, p.options,
    p.created_by is null and (p.author_id is not null or coalesce(jsonb_typeof(p.schedule_slot) = 'object', false) or p.votes <> '{}'),
    case when jsonb_typeof(p.schedule_slot) = 'object' then coalesce(p.schedule_slot ->> 'title', '') end,
    app.poll_totals(p), own.choice, p.vote_counts, coalesce(v.option_ids, '[]'), p.allow_multi_choice, p.ends_at,
    coalesce(auth.uid() in (p.author_id, p.created_by), false)
  from public.event_polls p
  left join public.my_poll_choices(p_event_id) own on own.poll_id = p.id
  left join public.event_poll_votes v on v.poll_id = p.id and v.user_id = auth.uid()
  where p.event_id = p_event_id and (not p.withheld and (select app.speaks(p_event_id)) or auth.uid() in (p.author_id, p.created_by))
  order by p.created_at desc, p.id
  limit 200
$$;
revoke execute on function event_poll_results, app.poll_totals from public, anon, authenticated;
grant execute on function event_poll_results to anon, authenticated, service_role;

-- A vote changes numbers alone, so that a full house hears of it without asking.
create function app.changed_polls(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, case when p.id is not null then
    jsonb_build_object('totals', app.poll_totals(p), 'vote_counts', p.vote_counts) end)
  from unnest(p_ids) changed (id) left join public.event_polls p on p.id = changed.id and not p.withheld
$$;
revoke execute on function app.changed_polls from public;

-- Songs

-- The songs asked for at an event, most votes first, or those of them that are named; `voted` and `is_mine` are the caller's own.
create function event_songs(p_event_id uuid, p_ids uuid[] default null)
returns table (
  id uuid, track_id text, platform text, title text, artist text, thumbnail text, duration_ms integer, votes integer,
  dedication text, status text, username text, voted boolean, is_mine boolean
)
language sql stable security definer set search_path = '' as $$
  select t.id, t.track_id, t.platform, t.title, t.artist, t.thumbnail, t.duration_ms, t.votes, t.dedication, t.status,
    t.profiles ->> 'username', v.id is not null, coalesce(song.added_by = auth.uid(), false)
  from public.event_playlists p
  cross join lateral public.playlist_tracks(p.id) t
  join public.event_playlist_tracks song on song.id = t.id
  left join public.event_track_votes v on v.track_id = t.id and v.user_id = auth.uid()
  where p.event_id = p_event_id and (p_ids is null or t.id = any (p_ids))
  order by t.votes desc, t.created_at
$$;
revoke execute on function event_songs from public, anon, authenticated;
grant execute on function event_songs to anon, authenticated, service_role;

create function app.changed_songs(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, case when t.id is not null then jsonb_build_object('votes', t.votes, 'status', t.status) end)
  from unnest(p_ids) changed (id) left join public.event_playlist_tracks t on t.id = changed.id and not t.withheld
$$;
revoke execute on function app.changed_songs from public;

create function app.tell_song() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  song public.event_playlist_tracks := coalesce(new, old);
begin
  perform app.note_news('event:' || p.event_id, 'songs', song.id) from public.event_playlists p where p.id = song.playlist_id;
  return null;
end $$;
create trigger tell after insert or delete or update of votes, status on event_playlist_tracks
  for each row execute function app.tell_song();

-- A song that still waits is voted for, and not asked for again. One at a time: two at the same instant would miss each other.
create function app.refuse_waiting_song() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended(concat_ws(' ', 'song', new.playlist_id, new.platform, new.track_id), 0));
  if exists (
    select from public.event_playlist_tracks t
    where t.playlist_id = new.playlist_id and t.track_id = new.track_id and t.platform is not distinct from new.platform
      and t.status = 'requested' and not t.withheld and t.id <> new.id)
  then
    raise exception 'invalid input: this song is in the list already, vote for it' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger b_once before insert on event_playlist_tracks
  for each row when (app.is_client()) execute function app.refuse_waiting_song();
revoke execute on function app.tell_song, app.refuse_waiting_song from public;
