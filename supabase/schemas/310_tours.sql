-- Tours: events of one host in several towns.
set search_path = public, extensions;

create table event_series (
  id uuid primary key default gen_random_uuid(),
  creator_id uuid not null default auth.uid() references profiles on delete cascade,
  name text not null,
  description text,
  cover_url text,
  category text,
  stop_count integer,
  city_count integer,
  starts_on date,
  ends_on date,
  created_at timestamptz not null default now()
);
create index on event_series (creator_id);

create table event_series_followers (
  id uuid primary key default gen_random_uuid(),
  series_id uuid not null references event_series on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  notify_before_hours integer not null default 24,
  created_at timestamptz not null default now(),
  unique (series_id, user_id)
);
create index on event_series_followers (user_id);

-- Read and write access

alter table event_series enable row level security;
alter table event_series_followers enable row level security;
revoke all on event_series, event_series_followers from public, anon, authenticated;
grant all on event_series, event_series_followers to service_role;
grant select on event_series to anon, authenticated;
grant insert, update, delete on event_series to authenticated;
grant select, insert, update, delete on event_series_followers to authenticated;

-- A tour's text isn't readable after its last stop was deleted.
create policy read on event_series for select using (
  (select true from events e where e.series_id = event_series.id limit 1));
create policy own on event_series to authenticated
  using (creator_id = (select auth.uid())) with check (creator_id = (select auth.uid()));
create policy own on event_series_followers to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy creator_reads on event_series_followers for select to authenticated
  using (app.can_see_name(user_id)
    and exists (select from event_series s where s.id = series_id and s.creator_id = (select auth.uid())));

-- Triggers

create trigger t30_refuse_foreign_pictures after insert or update of cover_url on event_series for each row
  execute function app.refuse_foreign_pictures();

-- Refuses to add an event to another user's tour or competition. Clients create a tour's id, and can store stops before the tour. Stops
-- can't leave a tour: it counts once among new events (see app.demote_event_flood), and fifty former stops would all count.
create function app.refuse_foreign_series() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' and new.series_id is distinct from old.series_id
    or exists (select from public.event_series s where s.id = new.series_id and s.creator_id <> new.author_id)
    or exists (select from public.events e where e.series_id = new.series_id and e.author_id <> new.author_id)
  then
    raise exception 'permission denied: not your tour' using errcode = '42501';
  end if;
  if new.competition_id is not null and (tg_op = 'INSERT' or new.competition_id is distinct from old.competition_id)
    and exists (select from public.competitions c where c.id = new.competition_id and c.organizer_id <> new.author_id) then
    raise exception 'permission denied: not your competition' using errcode = '42501';
  end if;
  return new;
end $$;

-- Stores the number of stops in each stop, because lists load only some of them.
create function app.count_stops() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if coalesce(old.series_id, new.series_id) is null then
    return null;
  end if;
  update public.events e set tour_stops = tour.stops, tour_cities = tour.cities
  from (
    select s.series_id, count(*) as stops, count(distinct nullif(lower(btrim(s.city)), '')) as cities
    from public.events s
    where s.series_id in (old.series_id, new.series_id) and s.status = 'published' and s.deleted_at is null and not s.auto_hidden
    group by s.series_id) tour
  where e.series_id = tour.series_id and (e.tour_stops, e.tour_cities) is distinct from (tour.stops, tour.cities);
  return null;
exception when deadlock_detected then -- another stop is being changed: both changes are stored, and the next one counts again
  return null;
end $$;

create function app.refuse_claiming_foreign_tour() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.events e where e.series_id = new.id and e.author_id <> new.creator_id) then
    raise exception 'permission denied: not your tour' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t90_refuse_claiming_foreign_tour before insert or update on event_series
for each row when (app.is_client()) execute function app.refuse_claiming_foreign_tour();

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
