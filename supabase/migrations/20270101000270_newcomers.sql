-- Fifty accounts made in a minute write as much as fifty people. What newcomers write leaves room for what others do, at an event
-- where nobody knows them (app.is_stranger_at) and in the city. How they stand in lists of events: app.mark_newcomer; what places
-- they take: app.take_place.
set search_path = public, extensions;

-- Refuses a new member's post if new members already wrote too much within an hour; else returns whether it is listed last until an older
-- member likes it. The limit is 100 chat messages, 5 polls or lifts (30 outside events) or 20 other posts, plus one for each post by
-- others. One member can use half of it at most, or a single one could silence all new members.
create function app.yields_to_others(p_event public.events, p_kind text, p_id uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  most constant integer := case when p_event.id is null then 30 when p_kind = 'line' then 100 when p_kind in ('poll', 'lift') then 5 else 20 end;
  by_newcomers integer;
  by_others integer;
begin
  if p_kind = 'song' or not app.is_newcomer(auth.uid()) then
    return false;
  elsif not app.is_stranger_at(auth.uid(), p_event) then
    -- No limit at their own events and where the host welcomes them. The post is still listed last, because lists of the whole city show it
    -- too; they don't show requests.
    return p_kind <> 'request' and (p_event.by_newcomer or p_event.welcomes_newcomers and not app.is_known_at(auth.uid(), p_event));
  end if;
  -- Locks, so that posts sent at the same time are counted.
  perform pg_advisory_xact_lock(hashtextextended(concat('newcomers ', p_kind, p_event.id), 0));
  select coalesce(greatest(sum(least(one.fresh, (one.others + most + 1) / 2)), max(one.fresh) filter (where one.id = auth.uid())), 0),
    coalesce(max(one.others), 0)
  into by_newcomers, by_others
  from (
    select p.id, count(*) filter (where is_new) as fresh, (sum(count(*) filter (where not is_new)) over ())::integer as others
    from app.event_posts w join public.profiles p on p.id = w.author_id
    -- Checked-in guests don't count as new: at a first party nearly all guests are.
    left join public.event_checkins c on c.event_id = w.event_id and c.user_id = p.id
    cross join lateral (select p.created_at > app.newcomers_since() and c.id is null as is_new) writer
    where w.kind = p_kind and w.created_at > now() - interval '1 hour' and w.id <> p_id
      and (w.event_id = p_event.id or p_event.id is null and w.event_id is null)
    group by p.id) one;
  if by_newcomers >= by_others + most then
    raise exception 'permission denied: too many new members post here just now, go on in a while' using errcode = '42501';
  end if;
  return true;
end $$;

-- A route takes nobody's room: it only leads no list.
create function app.stand_last() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.stands_last := app.is_newcomer(new.user_id);
  return new;
end $$;
create trigger d_stand_last before insert on routes for each row when (auth.uid() is not null) execute function app.stand_last();

create function app.stand_with_others() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('update public.%I w set stands_last = false where w.id = $1 and w.stands_last and not app.is_newcomer($2)', tg_argv[0])
  using (to_jsonb(new) ->> tg_argv[1])::uuid, new.user_id;
  return null;
end $$;
create trigger stand_with_others after insert on echo_likes
for each row execute function app.stand_with_others('echoes', 'echo_id');
create trigger stand_with_others after insert on event_gallery_likes
for each row execute function app.stand_with_others('event_gallery', 'gallery_id');
create trigger stand_with_others after insert on pulse_votes
for each row execute function app.stand_with_others('pulse_requests', 'request_id');
create trigger stand_with_others after insert on reel_likes
for each row execute function app.stand_with_others('reels', 'reel_id');
create trigger stand_with_others after insert on route_joins
for each row execute function app.stand_with_others('routes', 'route_id');

create index on echoes (user_id) where stands_last;
create index on event_gallery (user_id) where stands_last;
create index on pulse_requests (user_id) where stands_last;
create index on reels (user_id) where stands_last;
create index on routes (user_id) where stands_last;

-- Who is a newcomer no more stands with the others.
create function app.settle_posts() returns void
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

-- Who waits although there are places is a stranger, whom the host may know: they hear of it once a day.
create function app.tell_strangers_wait() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.waits_as_stranger(new) then
    perform app.tell('newcomers', new.event_id);
  end if;
  return null;
end $$;
create trigger tell_strangers_wait after insert on event_waitlist
for each row execute function app.tell_strangers_wait();

revoke execute on function app.yields_to_others, app.stand_last, app.stand_with_others, app.settle_posts, app.tell_strangers_wait from public;
