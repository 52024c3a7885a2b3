-- Fifty accounts made in a minute write as much as fifty people. What newcomers write leaves room for what others do, at an event
-- where nobody knows them (app.is_stranger_at) and in the city. How they stand in lists of events: app.mark_newcomer; what places
-- they take: app.take_place.
set search_path = public, extensions;

-- Within an hour a hundred lines of talk and twenty other words or pictures, since some friends who came here together for a party have
-- them soon, and five polls or lifts at an event, thirty in the whole country, where a good week brings many real ones, and one more for
-- each that others wrote. One of them takes half of that from the rest, however much they write: else a single one would silence all who
-- are new. And where the most liked leads, it stands last until somebody older likes it: they would like each other's to the top.
create function app.leave_room() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  most constant integer := case when new.event_id is null then 30 else tg_argv[1]::integer end;
  by_newcomers integer;
  by_others integer;
begin
  if not app.is_newcomer(auth.uid()) then
    return new;
  end if;
  select * into event from public.events e where e.id = new.event_id;
  if not app.is_stranger_at(auth.uid(), event) then
    -- Among themselves, and where all are welcome, they write freely, and lead no list of the whole city from there either. A board of
    -- wishes stands in none.
    if tg_table_name <> 'pulse_requests' and (event.by_newcomer or event.welcomes_newcomers and not app.is_known_at(auth.uid(), event)) then
      new := jsonb_populate_record(new, '{"stands_last": true}');
    end if;
    return new;
  end if;
  -- One at a time, so that those sent together are many.
  perform pg_advisory_xact_lock(hashtextextended(concat('newcomers ', tg_table_name, new.event_id), 0));
  execute format('
    select coalesce(greatest(sum(least(one.fresh, (one.others + $3 + 1) / 2)), max(one.fresh) filter (where one.id = auth.uid())), 0),
      coalesce(max(one.others), 0)
    from (
      select p.id, count(*) filter (where is_new) as fresh, (sum(count(*) filter (where not is_new)) over ())::integer as others
      from public.%I w join public.profiles p on p.id = w.%I
      -- Whom the door has let in leaves room as others do: at a first party nearly everybody is new.
      left join public.event_checkins c on c.event_id = w.event_id and c.user_id = p.id
      cross join lateral (select p.created_at > app.newcomers_since() and c.id is null as is_new) writer
      where w.created_at > now() - interval ''1 hour'' and w.id <> $2 and w.event_id %s
      group by p.id) one',
    tg_table_name, tg_argv[0], case when new.event_id is null then 'is null' else '= $1' end)
  into by_newcomers, by_others using new.event_id, new.id, most;
  if by_newcomers >= by_others + most then
    raise exception 'permission denied: too many new members post here just now, go on in a while' using errcode = '42501';
  end if;
  return jsonb_populate_record(new, '{"stands_last": true}');
end $$;
do $$
declare
  place app.written;
begin
  for place in select * from app.written w where w.event = 'w.event_id' and not w.is_named loop
    execute format('create trigger d_leave_room before insert on public.%I for each row when (auth.uid() is not null)
      execute function app.leave_room(%L, %L)', place.name, place.authors[1],
      case when place.kind = 'line' then 100 when place.kind in ('poll', 'lift') then 5 else 20 end);
  end loop;
end $$;

-- A route takes nobody's room: it only leads no list.
create function app.stand_last() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.stands_last := app.is_newcomer(new.user_id);
  return new;
end $$;
create trigger d_stand_last before insert on routes for each row when (auth.uid() is not null) execute function app.stand_last();
create trigger d_keep_last before update on routes for each row execute function app.keep_columns('stands_last');
create trigger d_keep_last before update on reels for each row execute function app.keep_columns('stands_last');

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

revoke execute on function app.leave_room, app.stand_last, app.stand_with_others, app.settle_posts, app.tell_strangers_wait from public;
