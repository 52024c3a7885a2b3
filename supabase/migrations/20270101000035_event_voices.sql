-- What people say and leave at an event: reactions, votes, posts, ratings, requests, photos, routes.
set search_path = public, extensions;

grant select, insert, update, delete on event_reactions to authenticated;
create policy own on event_reactions to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_reactions
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- How many there are, and the three keys that are given most these days, the first the most.
create function app.count_reaction() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  reacted uuid := case when tg_op = 'DELETE' then old.event_id else new.event_id end;
begin
  update public.events set
    reaction_count = reaction_count + case tg_op when 'INSERT' then 1 when 'DELETE' then -1 else 0 end,
    reactions_summary = (
      select string_agg(top.reaction_key, ' ' order by top.total desc, top.reaction_key)
      from (
        select latest.reaction_key, count(*) as total
        from (
          select r.reaction_key from public.event_reactions r
          where r.event_id = reacted order by r.created_at desc limit 100) latest
        group by latest.reaction_key order by total desc, latest.reaction_key limit 3) top)
  where id = reacted;
  return null;
end $$;
create trigger count_row after insert or delete or update of reaction_key on event_reactions
for each row execute function app.count_reaction();
create trigger tell after insert or delete or update of reaction_key on event_reactions
for each row execute function app.tell_change('reactions');

grant select, insert, update on event_crowd_votes to authenticated;
create policy read on event_crowd_votes for select to authenticated using (user_id = (select auth.uid()));
create policy add on event_crowd_votes for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_crowd_votes for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create function app.stamp_time() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.created_at := now();
  return new;
end $$;
create trigger b_called_off before insert or update on event_crowd_votes
for each row when (app.is_client()) execute function app.refuse_called_off();
create trigger stamp_time before insert or update on event_crowd_votes for each row execute function app.stamp_time();
create trigger tell after insert or update on event_crowd_votes for each row execute function app.tell_change('crowd');

grant select, insert, update, delete on event_followers to authenticated;
create policy own on event_followers to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_followers
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');
create trigger tell_counts after insert or delete on event_followers for each row execute function app.tell_change('counts');

-- What people write at the event: who did is told by cards alone (app.event_posts), and its team takes down what it must

grant select (id, event_id, body, parent_id, likes, created_at) on echoes to anon, authenticated;
grant insert, delete on echoes to authenticated;
-- The event's own rule decides. With "exists" all events would be read first.
create policy read on echoes for select using (user_id = (select auth.uid()) or not withheld and (event_id is null or (select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.open_team_event_ids())::uuid[])));
create policy add on echoes for insert to authenticated with check (user_id = (select auth.uid()));
create policy remove on echoes for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create trigger a_guard before insert on echoes
for each row when (app.is_client()) execute function app.keep_stored('{"likes": 0}');

-- An answer stands where the other one does, and comes after it: no thread runs in a circle.
create function app.refuse_lost_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (
    select from public.echoes e where e.id = new.parent_id and e.event_id is not distinct from new.event_id) then
    raise exception 'invalid input: what this answers is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger c_answer before insert on echoes for each row when (new.parent_id is not null)
execute function app.refuse_lost_answer();
create trigger tell after insert or delete on echoes for each row execute function app.tell_change('echoes');
create trigger tell_likes after update of likes on echoes for each row execute function app.tell_change('likes');

grant select, insert, update, delete on echo_likes to authenticated;
create policy own on echo_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before update on echo_likes
for each row when (app.is_client()) execute function app.keep_stored('{}', 'echo_id');
create trigger count_row after insert or delete on echo_likes
for each row execute function app.count_row('echoes', 'likes', 'echo_id');

-- Ratings, for the organiser's eyes: host_activity tells them, by name or alias

grant select, insert, update on event_ratings to authenticated;
create policy read on event_ratings for select to authenticated using (user_id = (select auth.uid()));
create policy add on event_ratings for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_ratings for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create trigger a_guard before insert or update on event_ratings
for each row when (app.is_client()) execute function app.keep_stored('{"withheld": false}', 'event_id', 'user_id', 'identity_mode');
create trigger b_called_off before insert or update on event_ratings
for each row when (app.is_client()) execute function app.refuse_called_off();

create trigger tell_counts after insert or update of rating or delete on event_ratings
for each row execute function app.tell_change('counts');
create trigger tell_team after insert or update of rating or delete on event_ratings
for each row execute function app.tell_change('team_counts');

-- Request board

grant select (id, event_id, content, vote_count, is_live, created_at) on pulse_requests to anon, authenticated;
grant insert, update, delete on pulse_requests to authenticated;
create policy read on pulse_requests for select using (user_id = (select auth.uid()) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.open_team_event_ids())::uuid[])));
create policy add on pulse_requests for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on pulse_requests for update to authenticated using (app.can_manage_event(event_id));
create policy remove on pulse_requests for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));

-- The organiser picks what is live and changes nothing else.
create function app.guard_request() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.vote_count := 1;
    new.is_live := false;
    new.created_at := now();
    return new;
  end if;
  old.is_live := new.is_live;
  return old;
end $$;
create trigger a_guard before insert or update on pulse_requests
for each row when (app.is_client()) execute function app.guard_request();

-- A request starts with its author's own vote, which is counted from the start.
create function app.vote_own_request() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.pulse_votes (request_id, user_id) values (new.id, new.user_id);
  return null;
end $$;
create trigger vote_own after insert on pulse_requests for each row execute function app.vote_own_request();
create trigger tell after insert or delete or update of vote_count, is_live on pulse_requests
for each row execute function app.tell_change('requests');

grant select, insert, update, delete on pulse_votes to authenticated;
create policy own on pulse_votes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before update on pulse_votes
for each row when (app.is_client()) execute function app.keep_stored('{}', 'request_id');
create trigger count_vote after insert on pulse_votes
for each row when (pg_trigger_depth() = 0) execute function app.count_row('pulse_requests', 'vote_count', 'request_id');
create trigger uncount_vote after delete on pulse_votes
for each row execute function app.count_row('pulse_requests', 'vote_count', 'request_id');

-- Gallery

grant select (id, event_id, url, media_type, like_count, created_at) on event_gallery to anon, authenticated;
grant insert, delete on event_gallery to authenticated;
create policy read on event_gallery for select using (user_id = (select auth.uid()) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.open_team_event_ids())::uuid[])));
create policy add on event_gallery for insert to authenticated with check (user_id = (select auth.uid()));
create policy remove on event_gallery for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create trigger a_guard before insert on event_gallery
for each row when (app.is_client()) execute function app.keep_stored('{"like_count": 0}');
create trigger tell after insert or delete on event_gallery for each row execute function app.tell_change('gallery');
create trigger tell_likes after update of like_count on event_gallery for each row execute function app.tell_change('photo_likes');

grant select, insert, update, delete on event_gallery_likes to authenticated;
create policy own on event_gallery_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before update on event_gallery_likes
for each row when (app.is_client()) execute function app.keep_stored('{}', 'gallery_id');
create trigger count_row after insert or delete on event_gallery_likes
for each row execute function app.count_row('event_gallery', 'like_count', 'gallery_id');

grant select, insert, update, delete on media_likes to authenticated;
create policy own on media_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Views, reminders and recommendations

-- Hosts are told how many looked (poster_insights). Who did, and when, would name whoever an audience of one surname and village finds.
grant select on event_views to authenticated;
create policy own on event_views for select to authenticated using (user_id = (select auth.uid()));

grant select, insert, update, delete on event_reminders to authenticated;
create policy own on event_reminders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create function app.renew_reminder() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.sent := false;
  return new;
end $$;
create trigger renew before update on event_reminders
for each row when (new.remind_at is distinct from old.remind_at) execute function app.renew_reminder();

grant select on event_traffic_routes to authenticated;
create policy read on event_traffic_routes for select to authenticated using (user_id = (select auth.uid()));

-- Routes through an evening

grant select on routes to anon, authenticated;
grant insert, update, delete on routes to authenticated;
create policy read on routes for select using (
  active and not withheld and user_id <> all ((select app.blocked_ids())::uuid[]) or user_id = (select auth.uid()));
create policy add on routes for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on routes for update to authenticated using (user_id = (select auth.uid()));
create policy remove on routes for delete to authenticated using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on routes
for each row when (app.is_client()) execute function app.keep_stored(
  '{"join_count": 0, "author": null, "author_avatar": null, "vibe_score": null, "withheld": false}', 'user_id', 'stands_last');

grant select on route_steps to anon, authenticated;
grant insert, update, delete on route_steps to authenticated;
-- The route's own rule decides who may read it.
create policy read on route_steps for select using (exists (select from routes r where r.id = route_id));
create policy own on route_steps to authenticated
  using (exists (select from routes r where r.id = route_id and r.user_id = (select auth.uid())))
  with check (exists (select from routes r where r.id = route_id and r.user_id = (select auth.uid())));

-- The cards draw routes.steps.
create function app.redraw_route() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.routes r
  set steps = (
    select coalesce(jsonb_agg(jsonb_build_object('title', e.title, 'icon', 'map-marker') order by s.step_order), '[]')
    from public.route_steps s join public.events e on e.id = s.event_id
    where s.route_id = r.id and e.deleted_at is null and not e.auto_hidden)
  where r.id in (new.route_id, old.route_id);
  return null;
end $$;
create trigger redraw after insert or update or delete on route_steps
for each row execute function app.redraw_route();

grant select, insert, update, delete on route_joins to authenticated;
-- A route that is closed can still be left.
create policy own on route_joins to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid())
    and (not active or exists (select from routes r where r.id = route_id and r.active)));

-- A join that was left makes room for a new one.
create function app.join_again() returns trigger
language plpgsql set search_path = '' as $$
begin
  delete from public.route_joins j where j.route_id = new.route_id and j.user_id = new.user_id and not j.active;
  return new;
end $$;
create trigger join_again before insert on route_joins
for each row when (new.active) execute function app.join_again();
create trigger a_guard before update on route_joins
for each row when (app.is_client()) execute function app.keep_stored('{}', 'route_id');

create function app.count_join() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more integer := coalesce(new.active::integer, 0) - coalesce(old.active::integer, 0);
begin
  if more <> 0 then
    update public.routes r set join_count = r.join_count + more where r.id = coalesce(new.route_id, old.route_id);
  end if;
  return null;
end $$;
create trigger count_join after insert or update or delete on route_joins
for each row execute function app.count_join();

-- Helpers are closed to clients but for those that their own statements need.
revoke all on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.local_time, app.today, app.night, app.clock, app.event_start, app.event_end, app.last_day,
  app.door_opens, app.day_began, app.was_earlier_day, app.here_until, app.is_here to anon, authenticated;
