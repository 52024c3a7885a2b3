-- Events: the table, who may write it, and the functions that edit, call off and delete an event.
set search_path = public, extensions;

-- Each tour stop and each date of a repeating event is a row.
-- Columns marked "unused" belong to the public data model; the app doesn't use them.
create table events (
  id uuid primary key default gen_random_uuid(), -- the app may send it, so that a repeated insert stays one row
  author_id uuid not null default auth.uid() references profiles on delete cascade, -- the only foreign key to profiles: joins need no hint
  user_id uuid, -- copy of author_id, kept by trigger, without a foreign key
  title text not null,
  description text,
  category text, -- feed filter key or a user-made key
  categories text[] not null default '{}', -- finer category keys
  category_color text,
  event_date date,
  event_time text, -- 'HH:MM' as text
  end_date date,
  end_time text, -- 'HH:MM'; earlier than event_time without end_date = the next day
  ends_on date, -- the day on which it ends, after midnight the next one; set by trigger
  more_days integer, -- length of a festival while it has no date; set by trigger
  date_time timestamptz, -- unused, stays null
  start_time text, -- unused, stays null
  date text, -- unused, stays null
  venue_name text,
  address text,
  city text,
  lat double precision,
  lon double precision,
  price text, -- 'FREE', an amount, or the JSON text of named prices
  price_min numeric,
  price_max numeric,
  media jsonb, -- list of {url, type}
  media_urls jsonb, -- list of URLs
  cover_url text,
  cover_image text, -- older cover, read only
  image_url text, -- older cover, read only
  poster_mode boolean not null default false,
  host_name text,
  organizer_name text,
  contact_phone text,
  contact_email text,
  ticket_url text,
  age_restriction integer, -- minimum age the organiser declares
  age_min integer, -- copy of age_restriction, kept by trigger
  age_max integer,
  min_age integer, -- content rating 13, 16 or 18, or the declared age when higher
  tags jsonb, -- list of keys
  rsvp_tiers jsonb, -- list of {id, name, description, price, capacity, color}
  full_tiers text[] not null default '{}', -- ids of full tiers
  schedule jsonb, -- list of {time, title, performer, notes, day}
  audience jsonb, -- whom the event is meant for
  match_card jsonb,
  power_backup text,
  secret_act text, -- a row of blocks until enough people are going, then the text
  secret_reveal_threshold integer, -- null or 0 = 25
  competition_id uuid,
  sport_type text,
  series_id uuid, -- tour; no foreign key, the app may make the id
  tour_stop_index integer,
  tour_stops integer, -- number of the tour's stops and cities
  tour_cities integer,
  is_recurring boolean not null default false,
  recurrence_type text,
  recurrence_interval integer default 1,
  recurrence_days integer[], -- 0 = Sunday
  recurrence_dates text[], -- 'YYYY-MM-DD'
  recurrence_end_date date,
  next_occurrence date,
  first_date date, -- date of the repeating event's first night; null for the first night itself
  regular_day date, -- the scheduled day of a night that was moved or changed alone
  next_event_id uuid references events on delete set null, -- the night after this one, posted when this one is over
  capacity integer,
  max_attendees integer, -- takes precedence over capacity
  is_sold_out boolean not null default false,
  status text not null default 'published' check (status in ('published','cancelled','deleted')),
  deleted_at timestamptz,
  is_sample boolean not null default false,
  is_verified boolean not null default false,
  auto_flagged boolean not null default false, -- its text has a rated term of 18: moderators review it
  auto_hidden boolean not null default false, -- suspended by reports or a moderator
  by_newcomer boolean not null default false, -- not in popular lists: see app.mark_newcomer_event
  stands_last boolean not null default false, -- listed last, and not for everybody (app.listed_newcomer_event_ids): a newcomer's event without an RSVP from an older member
  welcomes_newcomers boolean not null default false, -- the host admits newcomers without limits
  host_integrity numeric, -- the author's trust score when posted
  vibe_count integer not null default 0,
  going integer not null default 0,
  rsvp_count integer not null default 0,
  reaction_count integer not null default 0,
  reactions_summary text,
  echo_count integer not null default 0,
  here_count integer not null default 0, -- guests there, by Touch Down or check-in (app.count_here)
  touchdown_count integer not null default 0,
  only_counted boolean not null default false, -- the last update changed only counters: see app.mark_counter_update
  new_since timestamptz not null default now(), -- position among new events: see app.demote_event_flood
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on events (created_at desc) where deleted_at is null;
create index on events (deleted_at) where deleted_at is not null;
create index on events (stands_last, new_since desc) where deleted_at is null;
create index on events (event_date, created_at desc) where deleted_at is null;
create index on events (event_date, stands_last, event_time, id, ends_on) where deleted_at is null; -- coming events, with those that began earlier and continue
create index on events (vibe_count desc) where deleted_at is null;
create index on events (author_id, created_at desc);
create index on events (category, event_date) where deleted_at is null;
create index on events using gin (categories);
create index on events (city, event_date) where deleted_at is null;
create index on events (lat, lon) where lat is not null and deleted_at is null;
create index on events (event_date) include (id, lat, lon, category, categories, vibe_count, going, by_newcomer, stands_last, ends_on, min_age)
  where deleted_at is null and not auto_hidden and status = 'published';
create index on events (end_date) where end_date is not null;
create index on events (series_id, tour_stop_index) where series_id is not null;
create index on events using gin (app.event_search_text(title, venue_name, address, city, category, categories, description) gin_trgm_ops);
create index on events using gin (venue_name gin_trgm_ops);
create index on events using gin (to_tsvector('simple', coalesce(title,'') || ' ' || coalesce(venue_name,'') || ' ' || coalesce(city,'') || ' ' || coalesce(category,'') || ' ' || coalesce(description,'')));
create index on events (competition_id) where competition_id is not null;
create index on events (next_event_id) where next_event_id is not null;
create index on events (created_at) where by_newcomer;
create index on events (event_date) where stands_last and deleted_at is null and not auto_hidden;
create index events_to_repeat_idx on events (event_date)
  where is_recurring and next_event_id is null and status = 'published' and deleted_at is null;
-- Suspended events are few.
create index on events (id) where auto_hidden;
create index on events (id) where auto_flagged and deleted_at is null;

-- Secret headliners. Only server code can read them.
create table app.event_secrets (
  event_id uuid primary key references events on delete cascade deferrable initially deferred, -- written before the event row exists
  secret_act text not null
);

-- Events that were deleted, or hidden with their host. Open pages listen to this table: they can't read the event's own row any more, so
-- its live feed is silent.
create table event_removals (
  event_id uuid primary key references events on delete cascade,
  by_moderators boolean not null default false,
  removed_at timestamptz not null default now()
);

-- Likes and reactions have no live feed, because it would report when a certain user is at an event. Tables that link users to events
-- replicate only their key: subscribers could filter deleted rows by any other column.
alter publication supabase_realtime add table events, event_removals;

-- Read and write access

-- No access, except what the grants and policies below allow.
alter table events enable row level security;
alter table event_removals enable row level security;
revoke all on events, event_removals from public, anon, authenticated;
grant all on events, event_removals to service_role;
grant select on events, event_removals to anon, authenticated;
grant insert, update, delete on events to authenticated;

-- Returns whether an event is suspended until a moderator decides. Its team keeps working and its guests keep their place. Events of
-- removed users don't count.
create function app.is_suspended(p_event events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.auto_hidden and p_event.deleted_at is null
    and not exists (select from app.removed_people r where r.user_id = p_event.author_id);
end $$;

-- Readable are events that are neither deleted nor suspended. Authors and admins read all of them, the team also suspended ones. Guests of
-- a suspended event read only their ticket (own_tickets), because its text may be what was reported.
create policy read on events for select using (
  (deleted_at is null and not auto_hidden)
  or author_id = (select auth.uid())
  or (select app.is_admin())
  or id = any ((select app.team_event_ids())::uuid[]) and app.is_suspended(events));
create policy add on events for insert to authenticated with check (author_id = (select auth.uid()));
create policy change on events for update to authenticated using (author_id = (select auth.uid()));
create policy remove on events for delete to authenticated using (author_id = (select auth.uid()));
-- Reported events and reels are only marked as deleted, because their reports refer to the row.
create policy "reported content can't be deleted" on events as restrictive for delete to authenticated
  using (not app.is_reported('event', id));
create policy read on event_removals for select using (true);

-- Triggers

create trigger t70_demote_flood before insert on events
for each row when (app.is_client()) execute function app.demote_event_flood();

-- Only events that their host posted, and next nights of repeating events, change the score.
create trigger t20_queue_score_update_insert after insert on events for each row when (app.is_client() or new.first_date is not null)
execute function app.queue_score_update('author_id');
create trigger t20_queue_score_update after update of status, deleted_at on events for each row
when ((old.status, old.deleted_at) is distinct from (new.status, new.deleted_at))
execute function app.queue_score_update('author_id');
create trigger t20_queue_score_update_delete after delete on events for each row execute function app.queue_score_update('author_id');
create trigger t05_clear_approval after delete on events for each row execute function app.clear_approval('event');
create trigger t90_mark_newcomer before insert on events for each row when (app.is_client()) execute function app.mark_newcomer_event();
create trigger t30_refuse_foreign_pictures after insert or update of cover_image, cover_url, image_url, media, media_urls on events
for each row execute function app.refuse_foreign_pictures();
create trigger t60_flag_for_review before insert or update of title, description on events
for each row when (not new.auto_flagged and app.has_adult_term(concat_ws(' ', new.title, new.description)))
execute function app.flag_for_review();
create trigger t51_mark_public_author after insert or update of status, deleted_at, auto_hidden on events
for each row execute function app.mark_public_author('author_id');

-- Clients can't change counters, moderation and ranking columns. Deletion is final, so that nobody can undo a moderator's decision.
create function app.guard_event() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.vibe_count := 0;
    new.going := 0;
    new.rsvp_count := 0;
    new.reaction_count := 0;
    new.reactions_summary := null;
    new.echo_count := 0;
    new.here_count := 0;
    new.touchdown_count := 0;
    new.is_verified := false;
    new.is_sold_out := false;
    new.auto_hidden := false;
    new.by_newcomer := false;
    new.stands_last := false;
    new.host_integrity := null;
    new.first_date := null;
    new.regular_day := null;
    new.next_event_id := null;
    new.more_days := null;
    new.match_card := null;
    new.tour_stops := null;
    new.tour_cities := null;
    new.created_at := now();
  else
    new.id := old.id;
    new.author_id := old.author_id;
    new.vibe_count := old.vibe_count;
    new.going := old.going;
    new.rsvp_count := old.rsvp_count;
    new.reaction_count := old.reaction_count;
    new.reactions_summary := old.reactions_summary;
    new.echo_count := old.echo_count;
    new.here_count := old.here_count;
    new.touchdown_count := old.touchdown_count;
    new.is_verified := old.is_verified;
    new.is_sold_out := old.is_sold_out;
    new.full_tiers := old.full_tiers;
    new.auto_hidden := old.auto_hidden;
    new.by_newcomer := old.by_newcomer;
    new.stands_last := old.stands_last;
    new.auto_flagged := old.auto_flagged or new.auto_flagged;
    new.host_integrity := old.host_integrity;
    new.first_date := old.first_date;
    new.regular_day := old.regular_day;
    new.next_event_id := old.next_event_id;
    new.more_days := old.more_days;
    new.match_card := old.match_card;
    new.tour_stops := old.tour_stops;
    new.tour_cities := old.tour_cities;
    new.new_since := old.new_since;
    new.created_at := old.created_at;
    if old.deleted_at is not null then
      new.status := old.status;
      new.deleted_at := old.deleted_at;
    elsif new.status = 'published' and old.status = 'cancelled' and app.is_pending_deletion(old.author_id) then
      raise exception 'permission denied: this account is being deleted' using errcode = '42501';
    end if;
  end if;
  new.updated_at := now();
  return new;
end $$;
create trigger t50_guard before insert or update on events
for each row when (app.is_client()) execute function app.guard_event();

create function app.set_derived_event_columns() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.user_id := new.author_id;
  new.age_min := new.age_restriction;
  -- A festival without a date keeps its length, so that its last day is right once it has a date again.
  if tg_op = 'UPDATE' and (old.event_date is null) <> (new.event_date is null) then
    new.end_date := coalesce(new.end_date, new.event_date + old.more_days);
    new.more_days := old.end_date - old.event_date;
  end if;
  new.ends_on := app.last_event_day(new);
  if tg_op = 'INSERT' then
    new.new_since := new.created_at;
  end if;
  if new.status = 'deleted' then
    new.deleted_at := coalesce(new.deleted_at, now());
  end if;
  if tg_op = 'INSERT' and new.host_integrity is null then
    select p.social_integrity_score into new.host_integrity from public.profiles p where p.id = new.author_id;
  end if;
  return new;
end $$;
create trigger t70_complete before insert or update on events for each row execute function app.set_derived_event_columns();

-- Hides a secret headliner, also from live feeds, until enough users are going. Once shown it stays visible. Forms that send the empty
-- column back change nothing.
create function app.hide_secret_act() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  blocks constant text := '▓▓▓▓▓▓';
  shown boolean := new.going >= coalesce(nullif(new.secret_reveal_threshold, 0), 25);
begin
  if tg_op = 'INSERT' then
    -- For an upsert this trigger runs for the insert first, and again for the update.
    if exists (select from public.events e where e.id = new.id) then
      return new;
    end if;
    if new.secret_act = blocks or btrim(new.secret_act) = '' then
      new.secret_act := null;
    end if;
    if new.secret_act is not null then
      insert into app.event_secrets (event_id, secret_act) values (new.id, new.secret_act) on conflict do nothing;
      new.secret_act := case when shown then new.secret_act else blocks end;
    end if;
    return new;
  end if;
  if new.secret_act = blocks then
    new.secret_act := old.secret_act;
  end if;
  if new.secret_act is distinct from old.secret_act then
    delete from app.event_secrets where event_id = new.id;
    if btrim(new.secret_act) <> '' then
      insert into app.event_secrets (event_id, secret_act) values (new.id, new.secret_act);
      new.secret_act := case when shown then new.secret_act else blocks end;
    else
      new.secret_act := null;
    end if;
  elsif new.secret_act = blocks and shown then
    select secret_act into new.secret_act from app.event_secrets where event_id = new.id;
  end if;
  return new;
end $$;
create trigger t80_hide_secret_act before insert or update of secret_act, secret_reveal_threshold, going on events
for each row execute function app.hide_secret_act();

create function app.broadcast_new_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.author_id, 'new_event', new.id, 'event', new.title);
  return null;
end $$;
create trigger t60_broadcast after insert on events
for each row when (new.status = 'published' and not new.auto_hidden) execute function app.broadcast_new_event();

create function app.broadcast_event_counts() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('event:' || new.id, 'counts');
  return null;
end $$;
create trigger t61_broadcast_counts after update of going, rsvp_count, vibe_count, echo_count, here_count, touchdown_count on events
for each row when (
  (old.going, old.rsvp_count, old.vibe_count, old.echo_count, old.here_count, old.touchdown_count)
  is distinct from (new.going, new.rsvp_count, new.vibe_count, new.echo_count, new.here_count, new.touchdown_count))
execute function app.broadcast_event_counts();

-- Marks updates that change counters only. Open apps listen to other changes, and get the numbers together as the broadcast 'counts' on the
-- topic 'events'.
create function app.mark_counter_update() returns trigger
language plpgsql set search_path = '' as $$
declare
  numbers constant text[] := array['vibe_count', 'going', 'rsvp_count', 'reaction_count', 'reactions_summary', 'echo_count',
    'here_count', 'touchdown_count', 'full_tiers', 'only_counted', 'updated_at'];
begin
  new.only_counted := to_jsonb(new) - numbers = to_jsonb(old) - numbers;
  return new;
end $$;
create trigger t94_mark_counter_update before update on events for each row execute function app.mark_counter_update();

create function app.broadcast_counts_to_lists() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('events', 'counts', new.id);
  return null;
end $$;
create trigger t62_broadcast_counts_to_lists after update on events for each row when (new.only_counted)
  execute function app.broadcast_counts_to_lists();

-- Functions

-- Broadcasts to open pages that an event was deleted.
create function app.broadcast_event_removal(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_removals (event_id, by_moderators) values (new.id, coalesce(auth.uid() <> old.author_id, false))
  on conflict do nothing;
end $$;

-- Stores the columns of the edit form that the payload contains. Coming dates of a repeating event get them too, unless p_only_this_date is
-- set. With p_move_set_times the programme moves with the start, once, even if the call is repeated.
create function update_event(p_event_id uuid, p_payload jsonb, p_only_this_date boolean default false, p_move_set_times boolean default false)
returns boolean
language plpgsql set search_path = '' as $$
declare
  updated public.events;
  day date;
  refused text;
begin
  select * into updated from public.events e
  where e.id = p_event_id and e.author_id = auth.uid() and e.deleted_at is null
  for no key update;
  if updated.id is null then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  -- Stores all or nothing. Moderation flags can't be changed here.
  select string_agg(sent.key, ', ') into refused from jsonb_each(p_payload) sent
  where sent.key = 'auto_flagged' and sent.value <> 'true'
    or sent.key <> all (array['title', 'description', 'venue_name', 'address', 'city', 'lat', 'lon', 'event_date', 'end_date',
      'next_occurrence', 'event_time', 'end_time', 'price', 'price_min', 'price_max', 'capacity', 'ticket_url', 'contact_phone',
      'contact_email', 'rsvp_tiers', 'schedule', 'cover_url', 'media', 'media_urls', 'min_age', 'age_restriction', 'age_max', 'auto_flagged']);
  if refused is not null then
    raise exception 'permission denied: % cannot be changed here', refused using errcode = '42501';
  end if;
  day := updated.event_date;
  updated := jsonb_populate_record(updated, coalesce(p_payload, '{}'));
  if p_only_this_date then
    perform app.detach_night(p_event_id, updated.event_date);
  end if;
  perform set_config('app.moves_set_times', p_move_set_times::text, true);
  update public.events e
  set title = updated.title, description = updated.description,
    venue_name = updated.venue_name, address = updated.address, city = updated.city, lat = updated.lat, lon = updated.lon,
    event_date = updated.event_date, end_date = updated.end_date, next_occurrence = updated.next_occurrence,
    event_time = updated.event_time, end_time = updated.end_time, min_age = updated.min_age, age_restriction = updated.age_restriction,
    age_max = updated.age_max, auto_flagged = updated.auto_flagged,
    price = updated.price, price_min = updated.price_min, price_max = updated.price_max, capacity = updated.capacity,
    ticket_url = updated.ticket_url, contact_phone = updated.contact_phone, contact_email = updated.contact_email,
    rsvp_tiers = updated.rsvp_tiers, schedule = updated.schedule, cover_url = updated.cover_url, media = updated.media,
    media_urls = updated.media_urls
  where e.id = p_event_id;
  if updated.event_date <> day then
    perform app.sync_moved_night(p_event_id, day);
  end if;
  return true;
end $$;

-- Cancels an event; returns the number of notified users, or -1 if notifying them failed. Cancelling a repeating event also cancels its
-- coming dates, unless p_only_this_date is set.
create function cancel_event(p_event_id uuid, p_caller_id uuid, p_only_this_date boolean default false) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_caller_id);
  if p_only_this_date then
    perform app.detach_night(p_event_id);
  end if;
  if not app.end_event(p_event_id, p_caller_id, 'cancelled', p_only_this_date) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  if current_setting('app.notification_failed_event', true) = p_event_id::text then
    return -1;
  end if;
  if exists (select from app.notification_fanout_queue u where u.subject_id = p_event_id) then
    return (select count(*) from app.build_notifications('event_cancelled', p_event_id, null, null));
  end if;
  return (
    select count(*) from public.notifications n
    where n.event_id = p_event_id and n.type = 'event_cancelled' and n.created_at = now());
end $$;

-- Deletes an event. Its posts, which may be thousands, are cleared later.
create function delete_event(p_event_id uuid, p_only_this_date boolean default false) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
begin
  if p_only_this_date then
    perform app.detach_night(p_event_id);
  end if;
  if not app.end_event(p_event_id, auth.uid(), 'deleted', p_only_this_date) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return true;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function update_event, cancel_event, delete_event from public, anon, authenticated;
grant execute on function update_event, cancel_event, delete_event to authenticated, service_role;
grant execute on function app.is_suspended to anon, authenticated;
