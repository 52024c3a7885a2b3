-- Photos, predictions and followers of matches.
set search_path = public, extensions;

create table sport_media (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  match_id uuid references sport_matches on delete set null,
  uploader_id uuid not null default auth.uid() references profiles on delete cascade,
  media_url text not null,
  media_type text,
  caption text,
  minute integer,
  likes_count integer not null default 0,
  deleted_at timestamptz,
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on sport_media (event_id, created_at desc);
create index on sport_media (match_id) where match_id is not null;
create index on sport_media (uploader_id);

create table sport_media_likes (
  id uuid primary key default gen_random_uuid(),
  media_id uuid not null references sport_media on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (media_id, user_id)
);
create index on sport_media_likes (user_id);

-- Notification settings of a sport event's followers.
create table sport_event_followers (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  team_id uuid references sport_teams on delete set null,
  notify_goals boolean not null default true,
  notify_results boolean not null default true,
  notify_fixtures boolean not null default true,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on sport_event_followers (user_id, created_at desc);
create index on sport_event_followers (team_id) where team_id is not null;

-- A user's prediction of an event's winner.
create table match_predictions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  match_id uuid references sport_matches on delete set null,
  predicted_side text not null check (predicted_side in ('home','away','team_2','team_3','draw')),
  predicted_label text,
  predicted_team_id uuid references sport_teams on delete cascade,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on match_predictions (user_id);
create index on match_predictions (match_id) where match_id is not null;
create index on match_predictions (predicted_team_id) where predicted_team_id is not null;

-- Read and write access

alter table sport_media enable row level security;
alter table sport_media_likes enable row level security;
alter table sport_event_followers enable row level security;
alter table match_predictions enable row level security;
revoke all on sport_media, sport_media_likes, sport_event_followers, match_predictions from public, anon, authenticated;
grant all on sport_media, sport_media_likes, sport_event_followers, match_predictions to service_role;
grant select on sport_media to anon, authenticated;
grant select on sport_media_likes, sport_event_followers, match_predictions to authenticated;
grant insert, update, delete on sport_media, sport_media_likes, sport_event_followers to authenticated;

-- Not readable after the event was taken down, because children play.
create policy "everyone reads" on sport_media for select using ((not withheld or uploader_id = (select auth.uid()))
  and (exists (select from events e where e.id = sport_media.event_id) or event_id = any ((select app.team_event_ids())::uuid[])));
create policy "managers add pictures of their matches" on sport_media for insert to authenticated
  with check (
    uploader_id = (select auth.uid()) and app.can_manage_event(event_id)
    and (match_id is null
      or exists (select from sport_matches m where m.id = match_id and m.event_id = sport_media.event_id)));
create policy "managers edit captions" on sport_media for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove pictures" on sport_media for delete to authenticated
  using (app.can_manage_event(event_id));
create policy "users manage their own likes" on sport_media_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));
create policy "users manage their own follows" on sport_event_followers for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));
create policy "users manage their own predictions" on match_predictions for select to authenticated
  using (user_id = (select auth.uid()));

-- Triggers

create trigger t50_guard before insert or update on sport_media for each row when (app.is_client())
  execute function app.guard_columns(
    '{"likes_count": 0, "withheld": false}', 'event_id', 'match_id', 'uploader_id', 'media_url', 'media_type', 'minute');
create trigger t30_refuse_foreign_pictures after insert or update of media_url on sport_media for each row
  execute function app.refuse_foreign_pictures();
create trigger t20_check_participant before insert or update of media_id on sport_media_likes for each row
execute function app.check_participant('user_id', 'media_id', 'media');
create trigger t61_broadcast_counts after insert or delete on sport_event_followers
  for each row execute function app.broadcast_change('counts');
create trigger t70_unfollow_all_nights after delete on sport_event_followers for each row when (app.is_client())
execute function app.unfollow_nights();
create trigger follow_next_nights after insert on sport_event_followers for each row when (app.is_client())
execute function app.follow_next_nights();
create trigger t20_check_participant before insert on match_predictions for each row
  execute function app.check_participant('user_id', 'event_id', 'event');

create function app.count_sport_media_likes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op <> 'INSERT' then
    update public.sport_media set likes_count = likes_count - 1 where id = old.media_id;
  end if;
  if tg_op <> 'DELETE' then
    update public.sport_media set likes_count = likes_count + 1 where id = new.media_id;
  end if;
  return null;
end $$;
create trigger count_likes after insert or delete or update of media_id on sport_media_likes
  for each row execute function app.count_sport_media_likes();

-- Functions

-- Likes a match photo or removes the like. Returns the new total: the caller may have liked it from another device already.
create function like_match_photo(p_photo_id uuid, p_on boolean) returns integer
language plpgsql set search_path = '' as $$
begin
  if p_on then
    insert into public.sport_media_likes (media_id, user_id) values (p_photo_id, auth.uid()) on conflict do nothing;
  else
    delete from public.sport_media_likes l where l.media_id = p_photo_id and l.user_id = auth.uid();
  end if;
  return coalesce((select m.likes_count from public.sport_media m where m.id = p_photo_id), 0);
end $$;

create function prediction_tally(p_event uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object(
      'total', coalesce(sum(guesses.number), 0), 'tally', coalesce(jsonb_object_agg(guesses.label, guesses.number), '{}'))
      || case when app.are_matches_over(p_event) then '{"is_over": true}' else '{}'::jsonb end
    from (
      select coalesce(m.predicted_label, m.predicted_side) as label, count(*) as number
      from public.match_predictions m where m.event_id = p_event and (select app.can_see_event(p_event)) group by 1) guesses);
end $$;

create function cast_match_prediction(
  p_event uuid, p_side text, p_team uuid default null, p_label text default null, p_match uuid default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  label text := 'Draw';
begin
  if auth.uid() is null then
    raise exception 'permission denied: sign in to predict' using errcode = '42501';
  end if;
  if app.are_matches_over(p_event) then
    raise exception 'invalid input: it has been played' using errcode = '22023';
  end if;
  if p_side is distinct from 'draw' then
    select t.name into label from public.sport_teams t where t.id = p_team and t.event_id = p_event;
    if not found then
      raise exception 'invalid input: this team does not play here' using errcode = '22023';
    end if;
  end if;
  if p_match is not null
    and not exists (select from public.sport_matches m where m.id = p_match and m.event_id = p_event) then
    raise exception 'invalid input: this match is not played here' using errcode = '22023';
  end if;
  insert into public.match_predictions
    (event_id, user_id, match_id, predicted_side, predicted_label, predicted_team_id)
  values (p_event, auth.uid(), p_match, p_side, label, case when p_side <> 'draw' then p_team end)
  on conflict (event_id, user_id) do update set
    match_id = excluded.match_id, predicted_side = excluded.predicted_side,
    predicted_label = excluded.predicted_label, predicted_team_id = excluded.predicted_team_id;
  return public.prediction_tally(p_event);
end $$;

-- Returns the team's pictures of its matches, newest first.
create function match_pictures(p_event_id uuid, p_match_id uuid default null, p_limit integer default 100)
returns table (id uuid, media_url text, media_type text, caption text, minute integer, likes_count integer, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select m.id, m.media_url, m.media_type, m.caption, m.minute, m.likes_count, app.visible_name(m.uploader_id)
  from public.sport_media m
  where m.event_id = p_event_id and (p_match_id is null or m.match_id = p_match_id) and m.deleted_at is null
    and (not m.withheld or m.uploader_id = auth.uid())
    and app.can_see_event(p_event_id)
  order by m.created_at desc limit least(greatest(p_limit, 0), 1000)
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function like_match_photo, prediction_tally, cast_match_prediction, match_pictures from public, anon, authenticated;
grant execute on function prediction_tally, match_pictures to anon, authenticated, service_role;
grant execute on function like_match_photo, cast_match_prediction to authenticated, service_role;
