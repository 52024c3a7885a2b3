-- Polls and song requests at an event. Clients read numbers; who voted for what stays private.
set search_path = public, extensions;

create table event_playlists (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  created_by uuid references auth.users on delete set null,
  created_at timestamptz not null default now(),
  unique (event_id)
);
create index on event_playlists (created_by);

create table event_playlist_tracks (
  id uuid primary key default gen_random_uuid(),
  playlist_id uuid not null references event_playlists on delete cascade,
  track_id text not null, -- id in the music catalogue
  platform text,
  title text not null,
  artist text,
  thumbnail text,
  duration_ms integer,
  votes integer not null default 0,
  added_by uuid default auth.uid() references profiles on delete set null,
  dedication text,
  status text not null default 'requested' check (status in ('requested', 'played')),
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_playlist_tracks (playlist_id, votes desc, created_at);
create index on event_playlist_tracks (added_by);

create table event_track_votes (
  id uuid primary key default gen_random_uuid(),
  track_id uuid not null references event_playlist_tracks on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (track_id, user_id)
);
create index on event_track_votes (user_id);

-- A question to the crowd, in one of two forms: on a programme slot (author_id, votes in the row)
-- or on the polls tab (created_by, votes in event_poll_votes).
create table event_polls (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  question text not null,
  options jsonb not null check (jsonb_typeof(options) = 'array'), -- list of texts
  author_id uuid references profiles on delete set null,
  schedule_slot jsonb, -- null = about the event as a whole
  votes jsonb not null default '{}', -- {option text: [voters]}, each under an id made up for this poll
  vote_counts integer[] not null default '{}', -- of event_poll_votes, in the order of the options
  created_by uuid references auth.users on delete set null,
  allow_multi_choice boolean not null default false,
  ends_at timestamptz,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);

-- Stored uncompressed: with thousands of voters compression took half of each vote's time, during which the row is locked.
alter table event_polls alter column votes set storage external;
create index on event_polls (event_id, created_at);
create index on event_polls (author_id) where author_id is not null;
create index on event_polls (created_by) where created_by is not null;

create table event_poll_votes (
  id uuid primary key default gen_random_uuid(),
  poll_id uuid not null references event_polls on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  option_ids jsonb not null, -- option indexes from 0
  created_at timestamptz not null default now(),
  unique (poll_id, user_id)
);
create index on event_poll_votes (user_id);

-- Read and write access

alter table event_playlists enable row level security;
alter table event_playlist_tracks enable row level security;
alter table event_track_votes enable row level security;
alter table event_polls enable row level security;
alter table event_poll_votes enable row level security;
revoke all on event_playlists, event_playlist_tracks, event_track_votes, event_polls, event_poll_votes from public, anon, authenticated;
grant all on event_playlists, event_playlist_tracks, event_track_votes, event_polls, event_poll_votes to service_role;
grant select (id, playlist_id, track_id, platform, title, artist, thumbnail, duration_ms, votes, dedication, status, created_at)
  on event_playlist_tracks to anon, authenticated;
grant select (id, event_id, question, options, schedule_slot, votes, vote_counts, allow_multi_choice, ends_at, created_at)
  on event_polls to anon, authenticated;

-- The creator is private: it is the user who opened the playlist first.
grant select (id, event_id, created_at) on event_playlists to anon, authenticated;
grant select on event_poll_votes, event_track_votes to authenticated;

-- All signed-in users can request songs; moderators mark them as played; moderators and the requester can remove them.
grant insert, delete, update (status) on event_playlist_tracks to authenticated;

-- All signed-in users can ask at a programme slot, managers on the polls tab. All signed-in users can update a poll to vote: app.guard_poll
-- keeps everything except the voter's own choice.
grant insert, update, delete on event_polls to authenticated;

create policy read on event_playlists for select using (true);
create policy read on event_playlist_tracks for select using (added_by = (select auth.uid()) or not withheld and exists (
  select from event_playlists p where p.id = playlist_id and ((select true from events e where e.id = p.event_id and e.deleted_at is null)
    or p.event_id = any ((select app.readable_team_event_ids())::uuid[]))));
create policy "users request songs" on event_playlist_tracks for insert to authenticated
  with check (added_by = (select auth.uid()));
create policy "moderators mark songs" on event_playlist_tracks for update to authenticated
  using (app.can_moderate_event((select p.event_id from event_playlists p where p.id = playlist_id)));
create policy "moderators and the asker remove songs" on event_playlist_tracks for delete to authenticated
  using (added_by = (select auth.uid())
    or app.can_moderate_event((select p.event_id from event_playlists p where p.id = playlist_id)));
create policy "users manage their own votes" on event_track_votes for select to authenticated using (user_id = (select auth.uid()));
create policy read on event_polls for select using ((select auth.uid()) in (author_id, created_by) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.readable_team_event_ids())::uuid[])));
create policy "users create schedule polls, managers create event polls" on event_polls for insert to authenticated
  with check (
    (author_id = (select auth.uid()) and created_by is null)
    or (created_by = (select auth.uid()) and author_id is null and app.can_manage_event(event_id)));
create policy "signed-in users vote" on event_polls for update to authenticated using (true);
create policy "authors and managers delete polls" on event_polls for delete to authenticated
  using ((select auth.uid()) in (author_id, created_by) or app.can_manage_event(event_id));
create policy read on event_poll_votes for select to authenticated using (user_id = (select auth.uid()));

-- Triggers

create trigger t30_refuse_foreign_pictures after insert or update of thumbnail on event_playlist_tracks
for each row execute function app.refuse_foreign_pictures();
create trigger t70_check_post before insert on event_playlist_tracks for each row execute function app.check_post('song');
create trigger t20_check_participant before insert on event_track_votes for each row
  execute function app.check_participant('user_id', 'track_id', 'song');
create trigger t60_broadcast after insert or delete or update of votes, vote_counts on event_polls
  for each row execute function app.broadcast_change('polls');
create trigger t40_refuse_blocked_pair_update before update of votes on event_polls for each row
  execute function app.refuse_across_block('caller', 'event_id', 'events', 'author_id');
create trigger t60_refuse_too_young_update before update of votes on event_polls for each row
  execute function app.refuse_too_young('caller', 'event_id');
create trigger t70_check_post before insert on event_polls for each row execute function app.check_post('poll');
create trigger t20_check_participant before insert on event_poll_votes for each row
  execute function app.check_participant('user_id', 'poll_id', 'poll');

create function app.guard_new_track() returns trigger
language plpgsql set search_path = '' as $$
begin
  if app.is_client() then
    new.votes := 0;
    new.status := 'requested';
    new.created_at := now();
  end if;
  return new;
end $$;
create trigger t50_guard before insert on event_playlist_tracks for each row execute function app.guard_new_track();

create function app.count_track_vote() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- When an account is deleted, its playlists may be gone before their songs.
  update public.event_playlist_tracks t set votes = t.votes + case tg_op when 'INSERT' then 1 else -1 end
  where t.id = coalesce(new.track_id, old.track_id)
    and exists (select from public.event_playlists p where p.id = t.playlist_id);
  return null;
end $$;
create trigger count_vote after insert or delete on event_track_votes
  for each row execute function app.count_track_vote();

create function app.guard_poll() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.event_polls := old;
begin
  if tg_op = 'INSERT' then
    if jsonb_typeof(new.options) <> 'array' or jsonb_array_length(new.options) not between 2 and 8 then
      raise exception 'invalid input: a poll has 2 to 8 options' using errcode = '22023';
    end if;
    if exists (select from jsonb_array_elements_text(new.options) option where char_length(option) > 100) then
      raise exception 'invalid input: an option has at most 100 letters' using errcode = '22023';
    end if;
    if app.is_client() then
      new.votes := '{}';
      new.vote_counts := '{}';
      new.created_at := now();
    end if;
    return new;
  end if;
  if not app.is_client() then
    return new;
  end if;
  -- One poll per request: a request that votes in all polls would lock them all.
  if nullif(current_setting('app.voted_poll', true), '') <> old.id::text then
    raise exception 'invalid input: one poll at a time' using errcode = '22023';
  end if;
  perform set_config('app.voted_poll', old.id::text, true);
  perform app.require_open_poll(old);
  kept.votes := app.merge_own_choice(old, new.votes);
  return kept;
end $$;
create trigger t50_guard before insert or update on event_polls for each row execute function app.guard_poll();

create function app.count_poll_vote() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  vote public.event_poll_votes := coalesce(new, old);
  more integer := case tg_op when 'INSERT' then 1 else -1 end;
begin
  update public.event_polls p set vote_counts = array(
    select coalesce(p.vote_counts[place + 1], 0) + case when vote.option_ids @> to_jsonb(place) then more else 0 end
    from generate_series(0, jsonb_array_length(p.options) - 1) place)
  where p.id = vote.poll_id;
  return null;
end $$;
create trigger count_vote after insert or delete on event_poll_votes
  for each row execute function app.count_poll_vote();

create function app.broadcast_song() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  song public.event_playlist_tracks := coalesce(new, old);
begin
  perform app.queue_broadcast('event:' || p.event_id, 'songs', song.id) from public.event_playlists p where p.id = song.playlist_id;
  return null;
end $$;
create trigger t60_broadcast after insert or delete or update of votes, status on event_playlist_tracks
  for each row execute function app.broadcast_song();

-- Refuses a song that is already requested; users vote for it instead. Locks, so that concurrent requests don't miss each other.
create function app.refuse_queued_song() returns trigger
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
create trigger t70_refuse_queued_song before insert on event_playlist_tracks
  for each row when (app.is_client()) execute function app.refuse_queued_song();

-- Functions

create function app.require_open_poll(p_poll public.event_polls) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_poll.ends_at <= now() then
    raise exception 'invalid input: this poll has ended' using errcode = '22023';
  elsif not app.can_see_event(p_poll.event_id) then
    raise exception 'permission denied: this event is no longer here' using errcode = '42501';
  end if;
end $$;

-- Clients send the whole map of votes. Takes the caller's own choice from it and keeps the other votes, so that concurrent votes all count.
create function app.merge_own_choice(p_poll public.event_polls, p_votes jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me text := app.pseudonym(auth.uid(), 'poll ' || p_poll.id);
  votes jsonb := p_poll.votes;
  choice text;
  before text;
begin
  select listed.option into choice
  from jsonb_array_elements_text(p_poll.options) with ordinality listed (option, place)
  where (p_votes -> listed.option) ? auth.uid()::text
  order by listed.place
  limit 1;
  -- Change only the affected options: rebuilding the map takes a second with thousands of voters, during which the row is locked.
  for before in select stored.option from jsonb_each(votes) stored (option, voters) where stored.voters ? me loop
    votes := jsonb_set(votes, array[before], (votes -> before) - me);
  end loop;
  return case when choice is null then votes
    else jsonb_set(votes, array[choice], coalesce(votes -> choice, '[]') || to_jsonb(me)) end;
end $$;

-- Returns an event's playlist. The first visit creates it; concurrent visitors get the same one.
create function get_or_create_playlist(p_event_id uuid, p_user_id uuid) returns event_playlists
language plpgsql security definer set search_path = '' as $$
declare
  playlist public.event_playlists;
begin
  perform app.require_self(p_user_id);
  select * into playlist from public.event_playlists p where p.event_id = p_event_id;
  if not found then
    insert into public.event_playlists (event_id, created_by) values (p_event_id, p_user_id)
    on conflict (event_id) do nothing;
    select * into playlist from public.event_playlists p where p.event_id = p_event_id;
  end if;
  playlist.created_by := null;
  return playlist;
end $$;

create function vote_track(p_track_id uuid, p_user_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_track_votes (track_id, user_id) values (p_track_id, p_user_id) on conflict do nothing;
  return (select t.votes from public.event_playlist_tracks t where t.id = p_track_id);
end $$;

create function unvote_track(p_track_id uuid, p_user_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.event_track_votes v where v.track_id = p_track_id and v.user_id = p_user_id;
  return (select t.votes from public.event_playlist_tracks t where t.id = p_track_id);
end $$;

-- Returns the caller's own votes in programme polls, which nobody else can read.
create function my_poll_choices(p_event_id uuid) returns table (poll_id uuid, choice text)
language sql stable security definer set search_path = '' as $$
  select p.id, picked.option
  from public.event_polls p, jsonb_each(p.votes) picked (option, voters)
  where p.event_id = p_event_id and picked.voters ? app.pseudonym(auth.uid(), 'poll ' || p.id)::text
$$;

-- Votes in both kinds of poll. p_votes is the map of a programme poll, where the choice can be changed. p_option_ids is a JSON list of
-- indexes for the polls tab, where the vote is final.
create function cast_poll_vote(
  p_poll_id uuid, p_votes jsonb default null, p_user_id uuid default null, p_option_ids text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  poll public.event_polls;
  picks integer[];
begin
  perform app.require_self(coalesce(p_user_id, me));
  select * into poll from public.event_polls p where p.id = p_poll_id;
  if poll.id is null then
    raise exception 'invalid input: this poll is gone' using errcode = '22023';
  end if;
  perform app.require_open_poll(poll);

  if p_option_ids is null then
    if jsonb_typeof(p_votes) is distinct from 'object' then
      raise exception 'invalid input: no choice was sent' using errcode = '22023';
    end if;
    update public.event_polls p set votes = app.merge_own_choice(p, p_votes)
    where p.id = p_poll_id
    returning * into poll;
    return jsonb_build_object('counts', (
      select jsonb_agg(jsonb_array_length(coalesce(poll.votes -> listed.option, '[]')) order by listed.place)
      from jsonb_array_elements_text(poll.options) with ordinality listed (option, place)));
  end if;

  picks := array(select distinct pick::integer from jsonb_array_elements_text(p_option_ids::jsonb) pick);
  if cardinality(picks) = 0 or not picks <@ array(select generate_series(0, jsonb_array_length(poll.options) - 1)) then
    raise exception 'invalid input: no such option' using errcode = '22023';
  end if;
  if cardinality(picks) > 1 and not poll.allow_multi_choice then
    raise exception 'invalid input: this poll takes one choice' using errcode = '22023';
  end if;
  insert into public.event_poll_votes (poll_id, user_id, option_ids) values (p_poll_id, me, to_jsonb(picks))
  on conflict (poll_id, user_id) do nothing;
  if not found then
    raise exception 'permission denied: you have voted already' using errcode = '42501';
  end if;
  return (select jsonb_build_object('counts', p.vote_counts) from public.event_polls p where p.id = p_poll_id);
end $$;

-- Counts a search in the music catalogue. Returns whether the caller may search: all users share the catalogue's limit.
create function count_music_search() returns boolean
language sql volatile security definer set search_path = '' as $$
  select auth.uid() is not null and app.consume_quota(auth.uid()::text, 'music searches', '1 minute') <= 30
$$;

-- Returns the requested songs, most votes first. Songs of users whom the caller blocked have no dedication.
create function playlist_tracks(p_playlist_id uuid)
returns table (
  id uuid, playlist_id uuid, track_id text, platform text, title text, artist text, thumbnail text, duration_ms integer,
  votes integer, added_by uuid, dedication text, status text, created_at timestamptz, profiles jsonb
)
language sql stable security definer set search_path = '' as $$
  select t.id, t.playlist_id, t.track_id, t.platform, t.title, t.artist, t.thumbnail, t.duration_ms, t.votes,
    (asker.card ->> 'id')::uuid, case when app.is_post_hidden_by_block((select app.blocked_post_author_ids((
      select list.event_id from public.event_playlists list where list.id = p_playlist_id))), t.added_by, t.identity_mode, t.created_at)
      then null else t.dedication end, t.status, t.created_at, asker.card
  from public.event_playlist_tracks t join public.event_playlists p on p.id = t.playlist_id,
    lateral (select app.person_card(t.added_by, p.event_id, t.identity_mode, p_at => t.created_at) as card) asker
  where t.playlist_id = p_playlist_id and (not t.withheld and app.can_see_event(p.event_id) or t.added_by = auth.uid())
  order by t.votes desc, t.created_at
  limit 1000
$$;

-- Returns the number of votes for each option of a programme poll.
create function app.poll_totals(p_poll public.event_polls) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_object_agg(option, coalesce(jsonb_array_length(p_poll.votes -> option), 0))
  from jsonb_array_elements_text(p_poll.options) option
$$;

-- Returns an event's polls, newest first.
-- - Polls on the programme have `totals` and the caller's `choice`, those on the polls tab `vote_counts` and the caller's `picks`.
-- - slot_title is null for polls about the whole event.
-- - Polls of deleted users are recognised by their slot or votes.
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
  where p.event_id = p_event_id and (not p.withheld and (select app.can_see_event(p_event_id)) or auth.uid() in (p.author_id, p.created_by))
  order by p.created_at desc, p.id
  limit 200
$$;

-- Returns an event's requested songs, most votes first, or only those in p_ids, with the caller's own votes and requests.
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

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  get_or_create_playlist, vote_track, unvote_track, my_poll_choices, cast_poll_vote, count_music_search, playlist_tracks, event_poll_results, event_songs
from public, anon, authenticated;
grant execute on function playlist_tracks, event_poll_results, event_songs to anon, authenticated, service_role;
grant execute on function get_or_create_playlist, vote_track, unvote_track, my_poll_choices, cast_poll_vote, count_music_search to authenticated, service_role;
grant execute on function app.require_open_poll, app.merge_own_choice to authenticated;
