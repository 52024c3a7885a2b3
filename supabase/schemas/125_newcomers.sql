-- Limits for new accounts: fifty of them can be created in a minute, and must not crowd out the posts of others.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Triggers

-- Marks newcomers' events, which popular lists leave out: newcomers could like each other's to the top.
-- - Beyond ten an hour, plus one for each event by others, they are hidden until a moderator approves them or their authors are no longer
--   newcomers.
-- - One author uses at most three of these places.
create function app.mark_newcomer_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.by_newcomer := app.is_newcomer(new.author_id);
  new.stands_last := new.by_newcomer;
  if not new.by_newcomer or exists (select from public.events e where e.id = new.id) then
    return new;
  end if;
  -- Lock, so that events sent at the same time are counted.
  perform pg_advisory_xact_lock(hashtext('events of newcomers'));
  new.auto_hidden := (
    select coalesce(greatest(sum(least(host.shown, 3)), max(host.shown) filter (where host.author_id = new.author_id))
      >= 10 + sum(host.settled), false)
    from (
      select e.author_id, count(*) filter (where e.by_newcomer and not e.auto_hidden) as shown,
        count(*) filter (where not e.by_newcomer and e.first_date is null) as settled -- next nights of repeating events have no author's action
      from public.events e where e.created_at > now() - interval '1 hour' and e.deleted_at is null group by e.author_id) host);
  return new;
end $$;

-- Lists a newcomer's route last. Unlike posts it takes no place from others.
create function app.list_newcomer_route_last() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.stands_last := app.is_newcomer(new.user_id);
  return new;
end $$;

create function app.list_normally_after_reaction() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('update public.%I w set stands_last = false where w.id = $1 and w.stands_last and not app.is_newcomer($2)', tg_argv[0])
  using (to_jsonb(new) ->> tg_argv[1])::uuid, new.user_id;
  return null;
end $$;

-- Functions

-- Returns the time since which accounts count as newcomers. The errors of app.allocate_place mention the same days.
create function app.newcomers_since() returns timestamptz
language sql stable
return now() - interval '3 days';

-- Returns whether an account is younger than three days; false until 200 accounts are older than that. Fifty accounts can be created in a
-- minute, so newcomers get fewer limited places and less room in lists.
create function app.is_newcomer(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  settled constant timestamptz := app.newcomers_since();
begin
  return exists (select from public.profiles p where p.id = p_user and p.created_at > settled)
    -- Read the 201st oldest account from the index instead of counting.
    and ((select p.created_at from public.profiles p order by p.created_at limit 1 offset 200) < settled) is true;
end $$;

create function app.sync_newcomer_events() returns void
language sql volatile security definer set search_path = '' as $$
  update public.events e
  set by_newcomer = false, stands_last = false, auto_hidden = e.auto_hidden and (
    exists (select from public.reports r where r.target_type = 'event' and r.target_id = e.id and r.resolved_at is null)
    or exists (select from app.removed_people r where r.user_id = e.author_id))
  where e.id in (
    select n.id from public.events n join public.profiles p on p.id = n.author_id
    where n.by_newcomer and p.created_at < app.newcomers_since() for no key update of n skip locked)
$$;

-- Lists the posts of users who are no longer newcomers normally.
create function app.sync_newcomer_posts() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  name text;
begin
  foreach name in array '{echoes,event_gallery,pulse_requests,reels,routes}'::text[] loop
    execute format('
      update public.%1$I w set stands_last = false
      where w.id in (
        select n.id from public.%1$I n join public.profiles p on p.id = n.user_id
        where n.stands_last and p.created_at < app.newcomers_since() for no key update of n skip locked)', name);
  end loop;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
