-- Personal data: how long it is stored, and a copy of everything about a person.
set search_path = public, extensions;

-- Phone numbers and email addresses of events that are over. Only server code can read them.
create table app.past_event_contacts (
  event_id uuid primary key references events on delete cascade,
  author_id uuid not null references profiles on delete cascade,
  contact_phone text,
  contact_email text
);
create index on app.past_event_contacts (author_id);
create index on events (ends_on) where num_nonnulls(contact_phone, contact_email) > 0;

-- Triggers

-- Restores the contact data of a past event that moves to a new date.
create function app.restore_event_contacts() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  stored app.past_event_contacts;
begin
  if app.event_end(new) > now() is not false then
    delete from app.past_event_contacts c where c.event_id = new.id returning * into stored;
    new.contact_phone := coalesce(new.contact_phone, stored.contact_phone);
    new.contact_email := coalesce(new.contact_email, stored.contact_email);
  end if;
  return new;
end $$;
create trigger t92_restore_contacts before update of event_date, event_time, end_date, end_time on events for each row
when ((old.event_date, old.event_time, old.end_date, old.end_time) is distinct from (new.event_date, new.event_time, new.end_date, new.end_time))
execute function app.restore_event_contacts();

-- Functions

-- Runs regularly: hides the contact data of events that are over.
create function app.hide_past_contacts() returns void
language sql volatile security definer set search_path = '' as $$
  with past as materialized (
    select e.id, e.author_id, e.contact_phone, e.contact_email from public.events e
    where num_nonnulls(e.contact_phone, e.contact_email) > 0 and e.ends_on <= app.today() and app.event_end(e) < now()
    order by e.ends_on limit 500 for no key update skip locked),
  stored as (
    insert into app.past_event_contacts as c select * from past
    on conflict (event_id) do update set contact_phone = coalesce(excluded.contact_phone, c.contact_phone),
      contact_email = coalesce(excluded.contact_email, c.contact_email))
  update public.events e set contact_phone = null, contact_email = null from past where e.id = past.id
$$;

-- Deletes the positions of users who haven't used the app for 30 days. The next use saves a new one.
create function app.delete_old_positions() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  inactive constant uuid[] := array(
    select p.id from public.profiles p
    where greatest(p.updated_at, p.last_active_at) < now() - interval '30 days'
      and (p.lat is not null or exists (select from public.user_deep_profile d where d.user_id = p.id and d.home_lat is not null))
      and not exists (select from app.heartbeats h where h.user_id = p.id and h.seen_at > now() - interval '30 days')
    order by p.id limit 5000 for no key update skip locked);
begin
  update public.profiles p set lat = null, lon = null where p.id = any (inactive);
  update public.user_deep_profile d set home_lat = null, home_lon = null where d.user_id = any (inactive);
end $$;

-- Deletes old data daily. Reels and events that their authors deleted 30 days ago lose their private texts and position, unless a report is
-- open or a moderator removed them. Logs end after a year.
create function app.delete_old_data() returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.reels r set caption = null, metadata = null
  where r.id in (
    select d.id from public.reels d
    where d.is_deleted and d.deleted_at < now() - interval '30 days' and (d.caption is not null or d.metadata is not null)
      and not app.is_needed_by_moderators('reel', d.id)
    limit 5000 for update skip locked);
  update public.events e set description = null, address = null, contact_phone = null, contact_email = null, lat = null, lon = null
  where e.id in (
    select d.id from public.events d
    where d.deleted_at < now() - interval '30 days'
      and num_nonnulls(d.description, d.address, d.contact_phone, d.contact_email, d.lat, d.lon) > 0
      and not app.is_needed_by_moderators('event', d.id)
    limit 1000 for update skip locked);
  delete from app.past_event_contacts c using public.events e
  where e.id = c.event_id and e.deleted_at < now() - interval '30 days' and not app.is_needed_by_moderators('event', e.id);
  delete from public.analytics_events a where a.created_at < now() - interval '12 months';
  delete from public.client_errors c where c.created_at < now() - interval '12 months';
  delete from public.security_logs l where l.created_at < now() - interval '12 months';
end $$;

create function app.is_needed_by_moderators(p_kind text, p_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from app.open_reports c where c.kind = p_kind and c.id = p_id)
    or exists (select from app.removed_content r where r.kind = p_kind and r.id = p_id)
$$;

-- Returns the columns that refer to people, by table: foreign keys to accounts and profiles, and uuid columns with the same names, so that a
-- new table is included by itself.
create function app.user_reference_columns() returns table (source regclass, columns text[])
language sql stable security definer set search_path = '' as $$
  with keys as (
    select k.conrelid, a.attname
    from pg_catalog.pg_constraint k
    join pg_catalog.pg_attribute a on a.attrelid = k.conrelid and a.attnum = k.conkey[1]
    where k.contype = 'f' and cardinality(k.conkey) = 1 and k.confrelid in ('public.profiles'::regclass, 'auth.users'::regclass))
  select c.oid::regclass, array_agg(a.attname::text order by a.attnum)
  from pg_catalog.pg_class c
  join pg_catalog.pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and a.atttypid = 'uuid'::regtype
  where c.relnamespace in ('public'::regnamespace, 'app'::regnamespace) and c.relkind = 'r'
    and ((c.oid, a.attname) in (select k.conrelid, k.attname from keys k)
      or a.attname <> 'id' and a.attname in (select k.attname from keys k))
  group by c.oid
$$;

-- Returns the columns of a row that contain another user's id, also without a foreign key: the target of a report, a list of people whom
-- the user looked up.
create function app.columns_with_other_people(p_row jsonb, p_user uuid) returns text[]
language sql stable security definer set search_path = '' as $$
  select array(
    select field.key from jsonb_each_text(p_row) field
    where exists (
      select from regexp_matches(field.value, '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}', 'g') ids
      join public.profiles p on p.id = ids[1]::uuid
      where p.id <> p_user))
$$;

-- Returns all rows about a person as JSON, by table, for requests under privacy law. Other people's ids are left out, and so are their secret
-- decisions about this person. For the service key only.
create function export_person(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  secret constant text[] := '{user_blocks.blocked_id,muted_users.muted_id,path_stars.to_user_id}';
  part record;
  found jsonb;
  export jsonb := jsonb_build_object(
    'account', (
      select jsonb_build_object('email', u.email, 'created_at', u.created_at, 'sign_up', u.raw_user_meta_data)
      from auth.users u where u.id = p_id),
    'files', (
      select coalesce(jsonb_agg(concat(o.bucket_id, '/', o.name) order by o.name), '[]')
      from storage.objects o where o.owner_id = p_id::text));
begin
  for part in
    select c.source, c.columns, regexp_replace(c.source::text, '^public\.', '') as name from app.user_reference_columns() c order by name
  loop
    execute format(
      'select jsonb_agg(to_jsonb(t) - array(select name from unnest($2) name where to_jsonb(t) ->> name <> $1::text)
        - app.columns_with_other_people(to_jsonb(t), $1)) from %s t where %s',
      part.source, (
        select string_agg(format('t.%I = $1', name), ' or ') from unnest(part.columns) name
        where concat(part.name, '.', name) <> all (secret)))
    into found using p_id, part.columns;
    if found is not null then
      export := export || jsonb_build_object(part.name, found);
    end if;
  end loop;
  return export;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function export_person from public, anon, authenticated;
grant execute on function export_person to service_role;
