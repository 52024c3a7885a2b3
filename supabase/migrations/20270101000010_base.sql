-- Ground for every domain: extensions, private tables, and the questions that row rules ask.
set search_path = public, extensions;

create extension if not exists pgcrypto with schema extensions;
create extension if not exists pg_trgm with schema extensions;
create extension if not exists unaccent with schema extensions;

-- The REST interface does not offer this schema: nothing in it can be called or read from outside.
create schema app;
grant usage on schema app to anon, authenticated, service_role;

-- Keys made at installation: 'pseudonyms' for people who must not be named, 'tickets' for ticket signatures.
create table app.secrets (
  name text primary key,
  value text not null
);
insert into app.secrets (name, value)
select name, encode(extensions.gen_random_bytes(32), 'hex') from unnest(array['pseudonyms', 'tickets']) name;

-- What somebody has used up of what there is only so much of, since when: rows an hour, bytes or notices a day. Guests stand
-- there by their address.
create unlogged table app.amounts (
  who text,
  what text,
  since timestamptz not null default now(),
  span interval not null, -- for so long it counts
  amount bigint not null,
  primary key (who, what)
) with (fillfactor = 50);

create table app.job_runs (
  name text primary key,
  ran_at timestamptz not null default now()
);

-- Reading helpers are definer functions, so that row rules never set each other off in circles,
-- and plpgsql, so that they may name tables of later migrations.

-- Who asks

-- Invoker by need: inside a definer function the statement no longer comes from the client.
create function app.is_client() returns boolean
language sql stable
return current_user in ('anon', 'authenticated');

create function app.require_self(p_user uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_user is null or p_user is distinct from auth.uid() then
    raise exception 'permission denied: not your account' using errcode = '42501';
  end if;
end $$;

create function app.is_admin() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = auth.uid() and p.role = 'admin');
end $$;

-- Removed by a moderator; the last token may still run.
create function app.is_removed() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.removed_people r where r.user_id = auth.uid());
end $$;

-- Waits to be erased: nobody finds or blocks them, so they are nobody's friend until they stay.
create function app.is_leaving(p_user uuid default auth.uid()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = p_user and p.deleted_at is not null);
end $$;

-- What this person has used up within the span that runs.
create function app.used(p_who text, p_what text, p_span interval) returns bigint
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((
    select a.amount from app.amounts a where a.who = p_who and a.what = p_what and a.since > now() - p_span), 0);
end $$;

-- Adds to it and answers how much it is now. Whoever uses up the same at the same moment waits.
create function app.use_up(p_who text, p_what text, p_span interval, p_more bigint default 1) returns bigint
language plpgsql volatile security definer set search_path = '' as $$
declare
  used bigint;
begin
  insert into app.amounts as a (who, what, span, amount) values (p_who, p_what, p_span, p_more)
  on conflict (who, what) do update set
    since = case when a.since > now() - p_span then a.since else now() end,
    amount = case when a.since > now() - p_span then a.amount else 0 end + p_more
  returning a.amount into used;
  return used;
end $$;

-- Accounts made since then are newcomers'. What app.take_place refuses them names the days too.
create function app.newcomers_since() returns timestamptz
language sql stable
return now() - interval '3 days';

-- Fifty accounts are made in a minute. So once the app has its people, those younger than three days take less of what others would
-- miss: places, and room in lists.
create function app.is_newcomer(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  settled constant timestamptz := app.newcomers_since();
begin
  return exists (select from public.profiles p where p.id = p_user and p.created_at > settled)
    -- By the index: in the first days most are younger.
    and ((select p.created_at from public.profiles p order by p.created_at limit 1 offset 200) < settled) is true;
end $$;

-- Rights at an event. Whoever leaves the app helps at none until they stay: its author finds them in the team no more.

create function app.is_event_author(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.events e where e.id = p_event_id and e.author_id = auth.uid());
end $$;

create function app.holds_event_role(p_event_id uuid, p_roles text[]) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.events e where e.id = p_event_id and e.author_id = auth.uid())
    or exists (select from public.event_roles r
               where r.event_id = p_event_id and r.user_id = auth.uid() and r.role = any (p_roles) and not app.is_leaving(r.user_id));
end $$;

create function app.can_manage_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.holds_event_role(p_event_id, array['co_host']);
end $$;

create function app.can_moderate_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.holds_event_role(p_event_id, array['co_host', 'moderator']);
end $$;

create function app.can_scan_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.holds_event_role(p_event_id, array['co_host', 'scanner']);
end $$;

-- Does this person invite to the event? Their name stands on its page.
create function app.hosts(p_user uuid, p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.events e where e.id = p_event_id and e.author_id = p_user)
    or exists (select from public.event_roles r where r.event_id = p_event_id and r.user_id = p_user and r.role = 'co_host');
end $$;

create function app.team_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select e.id from public.events e where e.author_id = auth.uid()
    union
    select r.event_id from public.event_roles r where r.user_id = auth.uid() and not app.is_leaving(r.user_id));
end $$;

-- Returns the events whose posts the caller reads as a member of the team. Posts of deleted events are hidden from the team too.
create function app.open_team_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(select e.id from public.events e where e.id = any (app.team_event_ids()) and e.deleted_at is null);
end $$;

create function app.managed_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select e.id from public.events e where e.author_id = auth.uid()
    union
    select r.event_id from public.event_roles r
    where r.user_id = auth.uid() and r.role = 'co_host' and not app.is_leaving(r.user_id));
end $$;

-- The events that still speak to the caller, and so does all that stands on their pages: what was taken down speaks to nobody, what is
-- held back to its team and moderators. What belongs to no event stands by itself.
create function app.speaks(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event_id is null or exists (
    select from public.events e
    where e.id = p_event_id and e.deleted_at is null
      and (not e.auto_hidden or e.id = any (app.team_event_ids()) or app.is_admin()));
end $$;

-- Blocks and privacy modes. Nobody is followed home by what allowed calls add up to, so a table or function that tells of
-- people asks one of these:
--   who did this?                          app.shows_name, and app.person_card for name or alias; who wrote this at an
--                                          event: app.event_posts
--   who of a team entered this?            nobody reads that column: app.close_columns; app.name_shown where a name belongs
--   may one look at their page?            app.shows_page
--   where is, was or will somebody be?     app.shows_whereabouts; in row rules app.open_friend_ids
--   is there such a person?                the row rule of profiles; a table whose authors everybody sees: app.public_works
--   is the other one across a block?       app.is_blocked, app.blocked_ids; for pages of the blocker app.has_blocked_me
--   does the sum of answers tell too much? app.may_ask, which counts what somebody asked about
--   may one write to the other, or invite? app.may_reach
--   how much is too much?                  app.use_up; rows a person and hour stand in one list in the last migration
-- Figures that move with what people do are read from columns that stand still while they hide, like profiles.vibe_score.

create function app.is_blocked(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.user_blocks b where b.blocker_id = p_a and b.blocked_id = p_b)
    or exists (select from public.user_blocks b where b.blocker_id = p_b and b.blocked_id = p_a);
end $$;

-- Has this person blocked the caller? Then nothing is left of them, as if they were gone; whoever made the block still finds
-- the other one, to take it back.
create function app.has_blocked_me(p_user uuid, p_by timestamptz default 'infinity') returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.user_blocks b where b.blocker_id = p_user and b.blocked_id = auth.uid() and b.created_at <= p_by);
end $$;

-- For lists that name people in any case, like a door's: whoever has blocked the caller stands there under an alias, since they may go
-- by another name by now.
create function app.blocker_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(select b.blocker_id from public.user_blocks b where b.blocked_id = auth.uid());
end $$;

-- Everybody across a block from the caller, whoever made it: for functions that sift many people.
create function app.blocked_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select b.blocked_id from public.user_blocks b where b.blocker_id = auth.uid()
    union
    select b.blocker_id from public.user_blocks b where b.blocked_id = auth.uid());
end $$;

-- Whom the caller has to do with, whatever keeps others from finding them: friends, crews, clubs, people who write to each
-- other, guests and hosts. A message or an answer that anybody could send brings nobody who hides into sight. Who waits to be erased has
-- to do with nobody.
create function app.known_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
begin
  if me is null or app.is_leaving() then
    return '{}';
  end if;
  return array(
    select mine.following_id from public.follows mine
    join public.follows back on back.follower_id = mine.following_id and back.following_id = me
    where mine.follower_id = me
    union
    -- Crews, clubs and events, which anybody may answer, don't name the children in them to strangers, nor do crews and clubs
    -- name whoever hides, as in their lists, but for who runs them; who owns a club knows its players.
    select p.id
    from (
      select m.user_id, m.role <> 'owner' from public.crew_members own join public.crew_members m on m.crew_id = own.crew_id
      where own.user_id = me
      union
      select m.user_id, m.role <> 'owner' from public.club_memberships own join public.club_memberships m on m.club_id = own.club_id
      where own.user_id = me and own.is_active and m.is_active
      union
      -- A night long past tells nobody the later name of whoever hides since.
      select host.id, (e.ends_on < app.today() - 1) is true from public.event_rsvps a
      join public.events e on e.id = a.event_id
      cross join lateral (
        select e.author_id as id
        union all select r.user_id from public.event_roles r where r.event_id = e.id and r.role = 'co_host') host
      where a.user_id = me and a.status in ('going', 'maybe')) part (user_id, may_hide)
    join public.profiles p on p.id = part.user_id
    where app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id)
      and (not part.may_hide or app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at))
    union
    -- But for a child who follows them no more: the row says when they are online (see club_names).
    select m.user_id
    from public.clubs c join public.club_memberships m on m.club_id = c.id join public.profiles p on p.id = m.user_id
    where c.owner_id = me and m.is_active and (coalesce(app.years(p.birth_date, p.age, p.birth_year) >= 18, true)
      or exists (select from public.follows f where f.follower_id = p.id and f.following_id = me))
    union
    -- Nor is a child there any more for whom they no longer follow, whatever waits for an answer.
    select i.inviter_id from public.crew_invites i
    where i.invitee_id = me and i.status = 'pending' and app.may_reach(me, i.inviter_id)
    union
    select i.inviter_id from public.club_invitations i
    where i.invitee_id = me and i.status = 'pending' and app.may_reach(me, i.inviter_id)
    union
    select partner.id from app.chat_partners(me) partner (id)
    cross join lateral (
      select app.years(p.birth_date, p.age, p.birth_year) as years from public.profiles p where p.id = partner.id offset 0) one
    where (exists (select from public.messages m where m.recipient_id = me and m.sender_id = partner.id)
        or exists (select from public.messages m where m.sender_id = me and m.recipient_id = partner.id and m.request_accepted))
      and (coalesce(one.years >= 18, true)
        or exists (select from public.follows f where f.follower_id = partner.id and f.following_id = me))
    union
    -- Hosts open a child's page alone (app.shows_page): the row says when they are online. One by one (offset 0): for thousands of
    -- guests, everybody would be looked at.
    select guest.id
    from (select a.user_id, a.event_id from public.event_rsvps a where a.event_id = any (app.team_event_ids())
          order by a.created_at desc limit 5000) a
    join public.events e on e.id = a.event_id
    cross join lateral (
      select p.id, app.years(p.birth_date, p.age, p.birth_year) as years,
        app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) as is_named
      from public.profiles p where p.id = a.user_id offset 0) guest
    where app.is_named_at(guest.years, guest.id) and (guest.is_named or (e.ends_on < app.today() - 1) is not true));
end $$;

-- 'dm_fast_<a>_<b>' belongs to those two people once they have let each other in, as long as both may write.
create function app.is_dm_topic(p_topic text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  uuid_form constant text := '[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}';
  pair text[] := regexp_match(p_topic, '^dm_fast_(' || uuid_form || ')_(' || uuid_form || ')$');
begin
  if pair is null or auth.uid() is null or auth.uid()::text <> all (pair) then
    return false;
  end if;
  return app.are_linked(pair[1]::uuid, pair[2]::uuid)
    and app.may_reach(pair[1]::uuid, pair[2]::uuid) and app.may_reach(pair[2]::uuid, pair[1]::uuid);
end $$;

-- Does somebody in this mode go by the own name? p_kept is the mode kept with a row; the stricter one counts.
create function app.goes_by_name(p_mode text, p_kept text, p_beacon boolean, p_beacon_end timestamptz) returns boolean
language sql stable
return 'ghost' not in (p_mode, coalesce(p_kept, 'public'))
  and ('celebrity' not in (p_mode, coalesce(p_kept, 'public'))
    or (p_beacon and (p_beacon_end is null or p_beacon_end > now())));

-- May the caller be told who did this: liked, reacted, asked for a song, offers a lift? Children are named to friends alone.
create function app.shows_name(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_user = auth.uid(), false)
    or (exists (
      select from public.profiles p
      where p.id = p_user and p.deleted_at is null
        and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
        and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id))
      and not app.is_blocked(p_user, auth.uid()));
end $$;

-- May people in general be told where this person is?
create function app.is_out_in_the_open(p_user uuid, p_mode text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.profiles p
    where p.id = p_user and p.deleted_at is null and p.share_events
      and app.goes_by_name(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- How old somebody is, as far as they say. Null = they don't. Who names only the year of birth may turn 18 on its last day, and is 17
-- until then: on 1 January all of them would be open to strangers.
create function app.years(p_birth_date date, p_age integer, p_birth_year integer, p_at timestamptz default now()) returns integer
language sql stable
return coalesce(
  extract(year from age((p_at at time zone 'Africa/Johannesburg')::date, p_birth_date)), nullif(p_age, 0),
  extract(year from p_at at time zone 'Africa/Johannesburg') - nullif(greatest(p_birth_year, 0), 0)
    - (p_birth_year = extract(year from p_at at time zone 'Africa/Johannesburg') - 18)::integer)::integer;

create function app.is_child(p_user uuid, p_at timestamptz default now()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.profiles p where p.id = p_user and app.years(p.birth_date, p.age, p.birth_year, p_at) < 18);
end $$;

-- For what leads to strangers' cars and homes: whoever said they were under 18 in the last 30 days still is.
create function app.counts_as_child(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.is_child(p_user) or exists (
    select from app.former_birthdays f
    where f.user_id = p_user and f.changed_at > now() - interval '30 days' and app.years(f.birth_date, null, null) < 18);
end $$;

-- May this person write to the other one, or invite them? A child hears from people they follow alone, and who has left the app from
-- nobody: that looks like a block.
create function app.may_reach(p_from uuid, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not app.is_blocked(p_from, p_to)
    and exists (select from public.profiles p where p.id = p_to and p.deleted_at is null)
    and (exists (select from public.follows f where f.follower_id = p_to and f.following_id = p_from) or not app.is_child(p_to));
end $$;

create function app.follow_each_other(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.follows f where f.follower_id = p_a and f.following_id = p_b)
    and exists (select from public.follows f where f.follower_id = p_b and f.following_id = p_a)
    and not app.is_leaving();
end $$;

create function app.is_named_at(p_years integer, p_user uuid) returns boolean
language sql stable
return coalesce(p_years >= 18, true) or app.follow_each_other(p_user, auth.uid());

-- Whose evenings the caller may read row by row: they follow each other, and those people don't hide now. Row rules ask this
-- once a statement; everybody else learns of evenings through functions, which know how much is too much.
create function app.open_friend_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select p.id from public.follows mine
    join public.follows back on back.follower_id = mine.following_id and back.following_id = mine.follower_id
    join public.profiles p on p.id = mine.following_id
    where mine.follower_id = auth.uid() and p.deleted_at is null and p.share_events and not (select app.is_leaving())
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- May somebody come across this person where people are? Who can't be found stays among those they follow each other with.
create function app.is_found_by(p_user uuid, p_viewer uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = p_user and p.is_discoverable)
    or app.follow_each_other(p_user, p_viewer);
end $$;

-- May the caller be told where this person is, was or will be?
create function app.shows_whereabouts(p_user uuid, p_mode text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_user = auth.uid(), false)
    or (app.is_out_in_the_open(p_user, p_mode) and app.is_found_by(p_user, auth.uid())
      and not app.is_blocked(p_user, auth.uid()));
end $$;

-- Names for people who must not be named

-- Has the form of a random uuid; p_scope keeps two hosts from recognising the same person.
create function app.pseudonym_by(p_secret text, p_user uuid, p_scope text) returns uuid
language sql immutable
return overlay(overlay(left(encode(extensions.hmac(p_user::text || ':' || p_scope, p_secret, 'sha256'), 'hex'), 32)
  placing '4' from 13) placing 'a' from 17)::uuid;

create function app.pseudonym(p_user uuid, p_scope text default '') returns uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return (select app.pseudonym_by(s.value, p_user, p_scope) from app.secrets s where s.name = 'pseudonyms');
end $$;

-- Where an alias lasts for something other than an event: one lift, one thread. Phones choose the ids of what they store, so the id
-- alone could be that of an event, and lead from the one alias to the other.
create function app.place(p_kind text, p_id uuid) returns uuid
language sql stable security definer set search_path = ''
return app.pseudonym(p_id, 'place of a ' || p_kind);

-- The phones work out the same alias by the same rule.
create function app.ghost_alias(p_id uuid) returns text
language plpgsql immutable security definer set search_path = '' as $$
declare
  total integer := (select sum(ascii(letter)) from regexp_split_to_table(p_id::text, '') letter);
begin
  return (array['Shadow', 'Mystic', 'Phantom', 'Neon', 'Silent', 'Blazing', 'Cosmic', 'Lunar'])[total % 8 + 1]
    || (array['Mover', 'Raroz', 'Ghost', 'Runner', 'Signal', 'Veziz', 'Echo', 'Trace'])[total / 4 % 8 + 1];
end $$;

-- Whoever has read somebody by name knows whose alias takes its place after a block, and would go on following them under it. So
-- what they write from then on has another one: aliases are made with the author's last block before it. One from hiding stays, since
-- nobody knows it: changed by a block, it would say whose it is.
create function app.last_block(p_user uuid, p_mode text, p_by timestamptz, out id uuid, out created_at timestamptz)
language plpgsql stable security definer set search_path = '' as $$
begin
  select b.id, b.created_at into id, created_at from public.user_blocks b
  where b.blocker_id = p_user and b.created_at <= p_by and p_mode is distinct from 'ghost'
  order by b.created_at desc, b.id limit 1;
end $$;

-- Who wrote something or offers it, as the caller may know it: name and picture, or an alias that lasts as long as the place
-- (an event, or app.place), the mode in which it was written and, with the time of writing, until the author blocks somebody. A list
-- that is another one for whom they have blocked has aliases of its own: what only guests see there would lead to their other words.
-- Guests are told the names of hosts alone, and children are named to friends: also once they have grown up, beside what they wrote
-- before. Their reels stand under their name from then on (app.reel_card), as all their works do.
create function app.person_card(
  p_user uuid, p_place uuid, p_mode text default null, p_is_known boolean default false, p_at timestamptz default null,
  p_list text default null)
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  card jsonb;
  alias uuid;
begin
  select jsonb_build_object('id', p.id, 'username', p.username, 'avatar_url', p.avatar_url, 'writing_style', p.writing_style,
    'is_verified', p.is_verified, 'identity_mode', 'public', 'is_mine', coalesce(p.id = me, false)) into card
  from public.profiles p
  where p.id = p_user and (p_is_known or p.id = me or (
    p.deleted_at is null and app.goes_by_name(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at)
    and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year, coalesce(p_at, now())), p.id)
    and case when me is null then app.hosts(p.id, p_place) else not app.is_blocked(p.id, me) end));
  if card is not null or p_user is null then
    return card;
  end if;
  -- Another alias than in lists of guests, and than for what was said by name: neither leads to the other.
  alias := app.pseudonym(p_user, concat_ws(':', p_place, coalesce(p_mode, 'public'), (app.last_block(p_user, p_mode, p_at)).id,
    p_list));
  return jsonb_build_object('id', alias, 'username', app.ghost_alias(alias), 'avatar_url', null, 'writing_style', null,
    'is_verified', false, 'identity_mode', 'ghost', 'is_mine', false);
end $$;

create function app.gender_key(p_gender text) returns text
language plpgsql immutable security definer set search_path = '' as $$
begin
  return case regexp_replace(lower(p_gender), '[^a-z]', '', 'g')
    when 'male' then 'male' when 'man' then 'male' when 'men' then 'male'
    when 'female' then 'female' when 'woman' then 'female' when 'women' then 'female'
    when 'nonbinary' then 'non_binary'
  end;
end $$;

-- What a search matches, wherever the text stands; one or two letters only where names begin, since no index knows them
-- elsewhere. Null for blanks. Wildcards in the text are letters; an apostrophe is any, since phones write it in several ways.
create function app.containing(p_text text) returns text
language sql immutable
return case when length(btrim(p_text)) > 2 then '%' else '' end
  || translate(regexp_replace(nullif(btrim(left(p_text, 200)), ''), '([\\%_])', '\\\1', 'g'), '''‘’`´', '_____') || '%';

-- The same among usernames, which have a sign or nothing where a name has spaces: "Bongani Mthembu" is bongani.mthembu or bonganimthembu.
-- Two letters alone stay as they are, since no index knows them. The last sign is the one between, the others any: that finds
-- anna.van_wyk too, and the index knows a short last word.
create function app.containing_name(p_text text, p_between text) returns text
language sql immutable
return case when p_text ~ '\w{3}' then replace(regexp_replace(app.containing(regexp_replace(p_text, '\s+', ' ', 'g')),
    ' (?=.* )', left('_', length(p_between)), 'g'), ' ', p_between)
  else app.containing(p_text) end;

-- Whether a username holds what was typed, as people say a name: "Bongani Mthembu" is bongani.mthembu.
create function app.is_called(p_username text, p_typed text) returns boolean
language sql immutable
return strpos(lower(p_username), lower(p_typed)) > 0
  or strpos(translate(lower(p_username), '._', ''), nullif(translate(lower(p_typed), '._ ', ''), '')) > 0;

-- As many entries of a caller's list as an answer may cost, whatever form the list has.
create function app.first_of(p_list anyarray, p_most integer) returns anyarray
language sql immutable set search_path = '' as $$
  select case when cardinality(p_list) <= p_most and array_ndims(p_list) = 1 then p_list
    when p_list is not null then array(select entry from unnest(p_list) entry limit p_most) end
$$;

-- Names that people give

-- A name as it is seen: on one line, without marks that nobody sees or that turn the text around, and with two accents on a
-- letter at most. The marks that join emojis stay between them. Null when nothing is left.
create function app.clean_name(p_name text) returns text
language plpgsql immutable set search_path = '' as $$
declare
  marks constant text := '[\u0300-\u036F\u0483-\u0489\u0610-\u061A\u064B-\u065F\u0E31\u0E34-\u0E3A\u0E47-\u0E4E\u1AB0-\u1AFF\u1DC0-\u1DFF\u20D0-\u20FF\uFE20-\uFE2F]';
  emoji constant text := '[\u00A9\u00AE\u203C-\u3299\uFE0F\U0001F000-\U0001FAFF]';
  name text := p_name;
begin
  if char_length(name) > 1000 then -- refused as it is
    return name;
  end if;
  name := regexp_replace(name, '\s+', ' ', 'g');
  name := regexp_replace(name, '[\u0001-\u001F\u007F-\u009F\u00AD\u034F\u061C\u115F\u1160\u17B4\u17B5\u180B-\u180F\u200B\u200C\u200E\u200F\u2028-\u202E\u2060-\u206F\u2800\u3164\uFE00-\uFE0E\uFEFF\uFFA0\uFFF0-\uFFFB\U000E0000-\U000E0FFF]', '', 'g');
  name := regexp_replace(name, '(?<!' || emoji || ')\u200D|\u200D(?!' || emoji || ')', '', 'g');
  name := regexp_replace(name, '(?<!' || emoji || ')\uFE0F(?!\u20E3)', '', 'g');
  name := regexp_replace(name, '(' || marks || '{2})' || marks || '+', '\1', 'g');
  return nullif(btrim(name), '');
end $$;

-- Would people take this for the house itself? "zuzez_support" asks them for their code, or for money.
create function app.is_house_name(p_name text) returns boolean
language sql stable set search_path = '' as $$
  select name in ('admin', 'support', 'official')
    or name ~ 'davorozo|zuzez' and name ~ '^(davorozo|zuzez|admin|support|official|team|staff|moderators?|customer|help|desk|line|care|service|security|safety|payments?|app|the|sa|\d)+$'
  from regexp_replace(lower(extensions.unaccent(normalize(p_name, nfkc))), '[^a-z0-9]', '', 'g') name
$$;

create function app.refuse_house_name(p_name text, p_code text default '22023') returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_house_name(p_name) and not app.is_admin() then
    raise exception 'invalid input: "%" is taken', p_name using errcode = p_code;
  end if;
end $$;

-- `before insert or update of name … execute function app.keep_names('name')`. A username or address fails like one that somebody has.
create function app.keep_names() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  names jsonb := '{}';
begin
  for place in 0 .. tg_nargs - 1 loop
    names := names || jsonb_build_object(tg_argv[place], app.clean_name(to_jsonb(new) ->> tg_argv[place]));
    if auth.uid() is not null
      and (tg_op = 'INSERT' or names -> tg_argv[place] is distinct from to_jsonb(old) -> tg_argv[place]) then
      perform app.refuse_house_name(names ->> tg_argv[place], case when tg_argv[place] in ('username', 'store_slug') then '23505' else '22023' end);
    end if;
  end loop;
  return jsonb_populate_record(new, names);
end $$;

-- Reels, crews, clubs, businesses

create function app.can_see_reel(p_reel_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.reels r
    where r.id = p_reel_id
      and (r.user_id = auth.uid() or app.is_admin()
        or app.is_open_reel(r, app.attended_event_ids(), app.blocked_ids(), app.viewer_age())));
end $$;

create function app.is_crew_member(p_crew_id uuid, p_user uuid default auth.uid()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.crew_members m where m.crew_id = p_crew_id and m.user_id = p_user);
end $$;

-- The crews that the caller is in or may join.
create function app.crew_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select m.crew_id from public.crew_members m where m.user_id = auth.uid()
    union
    select i.crew_id from public.crew_invites i where i.invitee_id = auth.uid() and i.status = 'pending');
end $$;

create function app.owns_club(p_club_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.clubs c where c.id = p_club_id and c.owner_id = auth.uid());
end $$;

create function app.owns_business(p_business_id text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.business_profiles b where b.id = p_business_id and b.user_id = auth.uid());
end $$;

create function app.is_partner(p_business_id text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.business_profiles own
    join public.business_partnerships p
      on (p.business_id, p.partner_id) in ((own.id, p_business_id), (p_business_id, own.id)) and p.status = 'active'
    where own.user_id = auth.uid());
end $$;

-- What triggers and functions write for others. Never open to clients.

-- Tells the event's author and up to 200 mutual followers; a like is the author's alone.
-- Nobody learns anything while the actor's whereabouts are private, and nobody hears of the same deed twice, however
-- often it is taken back and done again.
create function app.add_activity(
  p_actor uuid, p_action text, p_target_id uuid, p_target_type text, p_title text
) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  written integer;
begin
  if not app.is_out_in_the_open(p_actor) or not app.claim_reward(p_actor, 'told:' || p_action, p_target_id) then
    return 0;
  end if;
  insert into public.activity_feed
    (recipient_id, actor_id, action_type, target_id, target_type, target_title, actor_username, actor_avatar)
  select told.id, p_actor, p_action, p_target_id, p_target_type, p_title, actor.username, actor.avatar_url
  from public.profiles actor
  cross join lateral (
    select e.author_id as id from public.events e where p_target_type = 'event' and e.id = p_target_id
    union
    (select fan.follower_id from public.follows fan
     join public.follows back on back.follower_id = p_actor and back.following_id = fan.follower_id
     where fan.following_id = p_actor and p_action <> 'vibe_sent'
     order by fan.created_at desc
     limit 200)
  ) told
  where actor.id = p_actor and told.id <> p_actor and not app.is_blocked(told.id, p_actor);
  get diagnostics written = row_count;
  return written;
end $$;

create function app.claim_reward(p_user uuid, p_kind text, p_ref uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into app.activity_rewards (user_id, kind, ref) values (p_user, p_kind, p_ref) on conflict do nothing;
  return found;
end $$;

-- Broadcasts to open pages

-- Changes queue a broadcast on a topic such as 'event:<id>'. A job sends them each second with the data of that moment, so that many
-- changes need one broadcast.
create unlogged table app.news_due (
  topic text not null,
  kind text not null,
  row_id uuid -- the changed row, for kinds whose payload contains rows
);

-- How often a kind is sent at most. Kinds without a row: once a second.
create table app.news_kinds (
  topic text not null, -- up to the colon
  kind text not null,
  every interval not null,
  primary key (topic, kind)
);
insert into app.news_kinds values
  ('event', 'scores', '2 seconds'),
  ('event', 'lifts', '2 seconds'),
  ('event', 'presence', '3 seconds'),
  ('event', 'arrivals', '3 seconds'),
  ('event', 'guests', '3 seconds'),
  ('event', 'echoes', '3 seconds'),
  ('event', 'gallery', '3 seconds'),
  ('event', 'moments', '3 seconds'),
  ('event', 'programme', '3 seconds'),
  ('event', 'stalls', '3 seconds'),
  ('event', 'tagged', '3 seconds'),
  ('event', 'team_counts', '3 seconds'),
  ('event', 'room', '10 seconds'), -- all open chats refetch their writers
  ('events', 'counts', '2 seconds'),
  ('leaderboard_rt', 'scores', '10 seconds'),
  ('reels', 'new', '10 seconds');

-- Returns what a broadcast contains. Everybody on the topic gets it, so it contains only what guests may read. Null = the pages refetch,
-- for example where users see different names.
create function app.news_payload(p_topic text, p_kind text, p_id uuid, p_row_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_topic || ' ' || p_kind
    when 'event counts' then return public.event_counts(p_id);
    when 'event door' then return to_jsonb(app.let_in_today(p_id));
    when 'event places' then return public.event_places(p_id) - array['own_tier', 'own_line'];
    when 'event crowd' then return (select coalesce(jsonb_object_agg(c.level, c.total), '{}') from public.event_crowd(p_id) c);
    when 'event reactions' then
      return (select coalesce(jsonb_object_agg(r.reaction_key, r.total), '{}') from public.event_reaction_counts(p_id) r);
    when 'event likes' then return (select jsonb_object_agg(e.id, e.likes) from public.echoes e where e.id = any (p_row_ids));
    when 'event photo_likes' then
      return (select jsonb_object_agg(g.id, g.like_count) from public.event_gallery g where g.id = any (p_row_ids));
    when 'event requests' then return app.changed_requests(p_row_ids);
    when 'event updates' then return app.changed_updates(p_row_ids);
    when 'event polls' then return app.changed_polls(p_row_ids);
    when 'event songs' then return app.changed_songs(p_row_ids);
    when 'event playing' then
      return jsonb_build_object('entry', (
        select to_jsonb(act) from (
          select n.id, n.artist_name, n.song_title, n.started_at, n.lineup_id from public.event_now_playing n
          where n.event_id = p_id and n.is_active) act));
    when 'events counts' then return app.event_numbers(p_row_ids);
    when 'leaderboard_rt leaders' then return app.same_leaders(p_row_ids);
    when 'leaderboard_rt scores' then return app.moved_scores(p_row_ids);
    when 'reels new' then return app.new_reels(p_row_ids);
    else return null;
  end case;
end $$;

-- The number of each broadcast tells a page whether it missed one.
create unlogged table app.news_told (
  topic text not null,
  kind text not null,
  number bigint not null,
  told_at timestamptz not null,
  primary key (topic, kind)
);

create function app.note_news(p_topic text, p_kind text, p_row_id uuid default null) returns void
language sql volatile security definer set search_path = '' as $$
  insert into app.news_due select p_topic, p_kind, p_row_id where p_topic is not null
$$;

-- Called each second; answers how many pieces of news there were. All is told as a guest may know it, whoever calls.
create function tell_news() returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  caller text := current_setting('request.jwt.claims', true);
  due record;
  news jsonb;
  number bigint;
  told integer := 0;
begin
  if not pg_try_advisory_xact_lock(hashtext('tell_news')) then
    return 0;
  end if;
  perform set_config('request.jwt.claims', '', true);
  for due in
    with taken as (
      delete from app.news_due d
      where not exists (
        select from app.news_told t
        left join app.news_kinds k on k.topic = split_part(t.topic, ':', 1) and k.kind = t.kind
        where t.topic = d.topic and t.kind = d.kind
          -- Half a second early rather than a whole one late: the job is never quite in time.
          and t.told_at > now() - coalesce(k.every, '1 second') + interval '0.5 seconds')
      returning d.*)
    select split_part(n.topic, ':', 1) as place, nullif(split_part(n.topic, ':', 2), '')::uuid as id, n.topic, n.kind,
      array_agg(distinct n.row_id) as row_ids
    from taken n
    group by n.topic, n.kind
  loop
    news := null;
    -- Other users may still listen to a suspended event: its team's pages refetch.
    if due.place <> 'event' or app.speaks(due.id) then
      begin -- an error stops no other broadcast: the pages refetch
        news := app.news_payload(due.place, due.kind, due.id, due.row_ids);
      exception when others then
        raise warning 'no news of % on %: %', due.kind, due.topic, sqlerrm;
      end;
    end if;
    if length(news::text) > 20000 then -- too large for a broadcast: the pages refetch what they show
      news := null;
    end if;
    insert into app.news_told as before values (due.topic, due.kind, 1, now())
    on conflict (topic, kind) do update set number = before.number + 1, told_at = now()
    returning before.number into number;
    perform realtime.send(jsonb_build_object('number', number, 'news', news), due.kind, due.topic, true);
    told := told + 1;
  end loop;
  perform set_config('request.jwt.claims', coalesce(caller, ''), true);
  return told;
end $$;
revoke execute on function tell_news from public, anon, authenticated;
grant execute on function tell_news to service_role;

-- Triggers that many tables share

-- Guards columns against clients, without an error, because the app may send whole rows. Argument 1: columns with the value they start
-- with. On updates these columns, `id`, `created_at` and the columns in further arguments keep their value.
create function app.keep_stored() returns trigger
language plpgsql set search_path = '' as $$
declare
  starts constant jsonb := tg_argv[0];
begin
  if tg_op = 'INSERT' then
    return jsonb_populate_record(new, starts || jsonb_build_object('created_at', now()));
  end if;
  return jsonb_populate_record(new, (
    select jsonb_object_agg(stored.key, stored.value) from jsonb_each(to_jsonb(old)) stored
    where stored.key in ('id', 'created_at') or starts ? stored.key or stored.key = any (tg_argv[1:])));
end $$;

-- Where a way leads that begins in a row: {event_id,events,author_id} is the event's author.
create function app.end_of_way(p_row jsonb, p_way text[]) returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  place uuid := p_row ->> p_way[1];
begin
  for step in 2 .. cardinality(p_way) - 1 by 2 loop
    execute format('select %I from public.%I where id = $1', p_way[step + 1], p_way[step]) into place using place;
  end loop;
  return place;
end $$;

create function app.require_no_block(p_a uuid, p_b uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_blocked(p_a, p_b) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
end $$;

-- Refuses a row that connects two users with a block between them. Arguments: the first user's column or 'caller', then the path to the second
-- user. ('user_id', 'event_id', 'events', 'author_id') checks the guest and the event's host.
create function app.refuse_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_no_block(case tg_argv[0] when 'caller' then auth.uid() else (to_jsonb(new) ->> tg_argv[0])::uuid end,
    app.end_of_way(to_jsonb(new), tg_argv[1:]));
  return new;
end $$;

-- For tables of invitations: nobody is invited who isn't to be reached. A coach reads what the young can do about it; after a block the
-- words are the same, and tell of neither.
create function app.refuse_unwelcome() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not app.may_reach(new.inviter_id, new.invitee_id) then
    raise exception 'permission denied: not possible with this person unless they follow you' using errcode = '42501';
  end if;
  return new;
end $$;

-- Clients set off row rules, guards and invoker functions: these are the helpers such code may ask.
revoke all on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function
  app.is_client, app.require_self, app.is_admin, app.is_removed, app.is_leaving, app.first_of, app.clean_name,
  app.is_event_author, app.can_manage_event, app.can_moderate_event, app.can_scan_event,
  app.team_event_ids, app.open_team_event_ids, app.managed_event_ids, app.speaks,
  app.is_blocked, app.may_reach, app.blocked_ids, app.blocker_ids, app.known_ids, app.is_dm_topic, app.shows_name, app.shows_whereabouts, app.open_friend_ids,
  app.can_see_reel, app.is_crew_member, app.crew_ids, app.owns_club, app.owns_business, app.is_partner
to anon, authenticated;
