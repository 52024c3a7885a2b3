-- Complaints and what moderators do.
set search_path = public, extensions;

create trigger a_guard before insert on reports
  for each row when (app.is_client()) execute function app.keep_stored('{}');

-- Every complaint waits for an admin. Towards hiding something before that count the first five of a person and day, none of
-- accounts younger than three days, and none of somebody whose complaints were overruled twice in the last 90 days.
create function app.weigh_complaint() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- One at a time, so that those sent together are many.
  perform pg_advisory_xact_lock(hashtextextended('complaints of ' || new.reporter_id, 0));
  select count(*) filter (where c.created_at > now() - interval '1 day') < 5
    and count(*) filter (where c.overruled and coalesce(c.resolved_at, now()) > now() - interval '90 days') < 2
    and exists (select from public.profiles p where p.id = new.reporter_id and p.created_at < app.newcomers_since())
  into new.counts
  from (
    select r.created_at, r.resolved_at, r.overruled from public.reports r where r.reporter_id = new.reporter_id
    union all
    select r.created_at, r.resolved_at, r.overruled from public.reel_reports r where r.reporter_id = new.reporter_id) c;
  return new;
end $$;
create trigger b_weigh before insert on reports for each row execute function app.weigh_complaint();
create trigger b_weigh before insert on reel_reports for each row execute function app.weigh_complaint();

-- Each has one complaint about somebody or something, and what they say later stands before what they said first. Once a moderator has
-- decided about it, the next one takes its place and waits anew: it tells of what happened since. Where the earlier one was overruled
-- it hides nothing before a moderator has looked.
create function app.complain_again() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more text := (
    select concat_ws(': ', nullif(new.reason, r.reason), nullif(new.details, '')) from public.reports r
    where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type));
begin
  update public.reports r set created_at = now(), details = case when position(more in coalesce(r.details, '')) > 0 then r.details
    else left(concat_ws(' · ', more, r.details), 2000) end
  where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type) and r.resolved_at is null;
  update public.reports r set reason = new.reason, details = new.details, created_at = now(), resolved_at = null,
    counts = new.counts and not r.overruled
  where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type)
    and r.resolved_at is not null;
  return new;
end $$;
create trigger c_again before insert on reports for each row execute function app.complain_again();

-- Fifty accounts that waited three days would hide fifty events at once. So ten a day hide by complaints alone, and ten reels; what
-- is complained about beyond that waits for a moderator where it stands.
create function app.may_hide(p_kind text) returns boolean
language sql volatile security definer set search_path = '' as $$
  select app.used('everybody', 'hidden ' || p_kind, '1 day') < 10 and app.use_up('everybody', 'hidden ' || p_kind, '1 day') <= 10
$$;

-- Another title, picture or place to pay is not what the moderator left standing; more places are, and none, and another hour.
create function app.words_in(p_list jsonb) returns jsonb language sql immutable
return jsonb_path_query_array(p_list,
  '$[*].keyvalue() ? (@.key != "capacity" && @.key != "sold_out" && @.key != "time" && @.key != "day").value', '{}', true);
grant execute on function app.words_in to authenticated, service_role;

create function app.judge_anew() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from app.left_standing l where l.kind = tg_argv[0] and l.id = old.id;
  return null;
end $$;
create trigger judge_anew after update of title, description, ticket_url, price, rsvp_tiers, schedule, venue_name, address, organizer_name,
  contact_phone, contact_email, tags, secret_act, media, media_urls, cover_url, cover_image, image_url on events
for each row when ((old.title, old.description, old.ticket_url, old.price, app.words_in(old.rsvp_tiers), app.words_in(old.schedule),
    old.venue_name, old.address, old.organizer_name, old.contact_phone, old.contact_email, old.tags, old.secret_act, old.media, old.media_urls, old.cover_url, old.cover_image, old.image_url)
  is distinct from (new.title, new.description, new.ticket_url, new.price, app.words_in(new.rsvp_tiers), app.words_in(new.schedule),
    new.venue_name, new.address, new.organizer_name, new.contact_phone, new.contact_email, new.tags, new.secret_act, new.media, new.media_urls, new.cover_url, new.cover_image, new.image_url))
execute function app.judge_anew('event');
create trigger judge_anew after update of caption on reels for each row when (old.caption is distinct from new.caption)
execute function app.judge_anew('reel');
create trigger judge_next after delete on events for each row execute function app.judge_anew('event');
create trigger judge_next after delete on reels for each row execute function app.judge_anew('reel');

-- Its host hears once that it is hidden, and once that it no longer is: the last word takes the place of the one before.
create function app.tell_checked(p_event_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.withdraw_notices(p_event_id, '{event_held}');
  delete from app.thrown_notices t where t.event_id = p_event_id and t.type = 'event_held';
  perform app.tell('event_held', p_event_id);
end $$;
revoke execute on function app.tell_checked from public;

-- Five open complaints that count hide an event until an admin has looked at it, unless 20 people go there whose accounts are
-- no newer than those who complain. The lock lets no two complaints miss each other.
create function app.hide_reported_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = new.target_id for no key update;
  if (select count(*) from public.reports r
      where r.target_type = 'event' and r.target_id = new.target_id and r.resolved_at is null and r.counts) >= 5
    -- No further than the twentieth: everybody who answers there waits for this.
    and not exists (select from public.event_rsvps a join public.profiles p on p.id = a.user_id
         where a.event_id = new.target_id and a.status = 'going' and p.created_at < app.newcomers_since() offset 19)
    and exists (select from public.events e where e.id = new.target_id and not e.auto_hidden)
    and not exists (select from app.left_standing l where l.kind = 'event' and l.id = new.target_id) and app.may_hide('events')
  then
    update public.events e set auto_hidden = true where e.id = new.target_id;
    perform app.tell_checked(new.target_id);
  end if;
  return null;
end $$;
create trigger hide_reported_event after insert on reports for each row
  when (new.target_type = 'event' and new.counts) execute function app.hide_reported_event();

-- Newcomers' events lead no list of what is popular: they would like each other's to the top. And beyond ten within an hour, and one
-- more for each that others have posted, they wait for a moderator, or until their authors are newcomers no more. A new club that enters
-- its whole programme takes three of these places from others.
create function app.mark_newcomer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.by_newcomer := app.is_newcomer(new.author_id);
  new.stands_last := new.by_newcomer;
  if not new.by_newcomer or exists (select from public.events e where e.id = new.id) then
    return new;
  end if;
  -- One at a time, so that those sent together are many.
  perform pg_advisory_xact_lock(hashtext('events of newcomers'));
  new.auto_hidden := (
    select coalesce(greatest(sum(least(host.shown, 3)), max(host.shown) filter (where host.author_id = new.author_id))
      >= 10 + sum(host.settled), false)
    from (
      select e.author_id, count(*) filter (where e.by_newcomer and not e.auto_hidden) as shown,
        count(*) filter (where not e.by_newcomer and e.first_date is null) as settled -- nobody posted the next nights of what repeats
      from public.events e where e.created_at > now() - interval '1 hour' and e.deleted_at is null group by e.author_id) host);
  return new;
end $$;
create trigger d_newcomer before insert on events for each row when (app.is_client()) execute function app.mark_newcomer();

create function app.settle_newcomers() returns void
language sql volatile security definer set search_path = '' as $$
  update public.events e
  set by_newcomer = false, stands_last = false, auto_hidden = e.auto_hidden and (
    exists (select from public.reports r where r.target_type = 'event' and r.target_id = e.id and r.resolved_at is null)
    or exists (select from app.removed_people r where r.user_id = e.author_id))
  where e.id in (
    select n.id from public.events n join public.profiles p on p.id = n.author_id
    where n.by_newcomer and p.created_at < app.newcomers_since() for no key update of n skip locked)
$$;

create function submit_report(p_reporter_id uuid, p_target_id uuid, p_target_type text, p_reason text) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_reporter_id);
  insert into public.reports (reporter_id, target_id, target_type, reason)
  values (p_reporter_id, p_target_id, p_target_type, p_reason)
  on conflict do nothing;
  return true;
end $$;

create function app.require_admin() returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not app.is_admin() then
    raise exception 'permission denied: admins only' using errcode = '42501';
  end if;
end $$;

-- Finds what is hidden among all others.
create index on events (id) where auto_hidden;
create index on reels (id) where auto_hidden;

create view app.open_complaints as
  select r.target_type as kind, r.target_id as id, r.reason, r.details, r.created_at, r.reporter_id, r.gone_as
  from public.reports r where r.resolved_at is null
  union all
  select 'reel', r.reel_id, r.reason, null, r.created_at, r.reporter_id, r.gone_as from public.reel_reports r where r.resolved_at is null;

-- Nobody reads or decides what is said of themselves while somebody else can.
create function app.may_judge(p_author uuid) returns boolean
language sql stable set search_path = ''
return p_author is distinct from auth.uid() or not exists (
  select from public.profiles p where p.role = 'admin' and p.id <> auth.uid() and p.deleted_at is null);
revoke execute on function app.may_judge from public;

-- What waits for a moderator, or whether one thing does: all that somebody complained about, also if its author has deleted it
-- since, and what is hidden until one has looked.
create function app.cases(p_kind text default null, p_id uuid default null)
returns table (
  kind text, id uuid, label text, is_hidden boolean, starts_at timestamptz, author uuid
)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select waiting.* from (
    select 'event' as kind, e.id, concat(e.title, case when e.deleted_at is not null then ' (deleted since)'
        when exists (select from public.reports r
          where r.target_type = 'event' and r.target_id = e.id and r.resolved_at is null and r.created_at < e.updated_at)
        then ' (changed since)' end) as label,
      e.auto_hidden, app.event_start(e), e.author_id as author
    from public.events e
    where e.id in (
      select h.id from public.events h where h.auto_hidden and h.deleted_at is null
      union all select c.id from app.open_complaints c where c.kind = 'event')
    union all
    select 'reel', r.id, concat(coalesce(nullif(r.caption, ''), 'Reel'), case when r.is_deleted then ' (deleted since)' end),
      r.auto_hidden, null, r.user_id
    from public.reels r
    where r.id in (
      select h.id from public.reels h where h.auto_hidden and not h.is_deleted
      union all select c.id from app.open_complaints c where c.kind = 'reel')
    union all
    select 'user', p.id, '@' || p.username, false, null, p.id from public.profiles p
    where p.id in (select c.id from app.open_complaints c where c.kind = 'user')
    union all
    select w.kind, w.id, coalesce(nullif(w.words, ''), initcap(w.kind)), false, null, w.author
    from app.reported_words w where w.kind not in ('event', 'reel', 'user')) waiting
  where (p_id is null or (waiting.kind, waiting.id) = (p_kind, p_id))
    and (waiting.kind in ('club', 'crew') or not exists (select from app.removed_people r where r.user_id = waiting.author))
    and app.may_judge(waiting.author);
end $$;

-- What people are afraid of comes first, since hundreds of cases take hours, by complaints, and of each person their latest five: eight
-- accounts that feared twenty people each would cover everybody's calls; then what is hidden, the soonest event on top: whoever is going
-- keeps their ticket; then people; then the rest by complaints. What somebody complains about beyond their latest twenty, of which fears
-- and people are the first, stands last: one person who complains about everybody would cover all others' calls for help. What newcomers
-- alone complain about beyond a hundred stands just before that: sixteen accounts made for it covered them as well. Whoever has left may
-- have been one.
create function get_moderation_queue()
returns table (
  content_type text, content_id text, label text, reports integer, last_reported timestamptz,
  reasons text, -- "Spam or fake event (9) · Other (1)"
  details text, -- what was written beside the reasons, a line each: spite that comes later covers nobody's call for help
  is_hidden boolean, starts_at timestamptz
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.require_admin();
  return query
  with complaints as materialized (
    select c.kind, c.id, sum(c.total)::integer as total, max(c.latest) as latest,
      case when bool_and(c.is_beyond) then 2 when bool_and(c.by_newcomers) and row_number() over (
        partition by bool_and(c.by_newcomers)
        order by bool_and(c.is_beyond), case when bool_or(c.is_urgent) then sum(c.total) end desc nulls last, c.kind = 'user' desc,
          sum(c.total) desc, max(c.latest) desc) > 100
        then 1 else 0 end as behind, bool_or(c.is_urgent) as is_urgent,
      string_agg(format('%s (%s)', c.reason, c.total), ' · ' order by c.total desc, c.reason) as reasons,
      left(string_agg(left(c.said, 2000), chr(10) order by c.latest desc), 20000) as said
    from (
      select o.kind, o.id, left(o.reason, 80) as reason, count(*) as total, max(o.created_at) as latest,
        bool_and(o.place > 20) as is_beyond, bool_and(o.by_newcomer) as by_newcomers,
        bool_or(o.reason = 'Safety concern' and o.place <= 5) as is_urgent,
        string_agg(regexp_replace(o.details, '\s+', ' ', 'g'), chr(10) order by o.created_at desc) filter (where o.details <> '') as said
      from (
        select a.*, a.reporter_id is null or app.is_newcomer(a.reporter_id) as by_newcomer,
          row_number() over (
            partition by coalesce(a.reporter_id, a.gone_as)
            order by a.reason = 'Safety concern' desc, a.kind = 'user' and a.reason <> 'Safety concern' desc, a.created_at desc) as place
        from app.open_complaints a) o
      group by 1, 2, 3) c
    group by c.kind, c.id)
  select w.kind, w.id::text, left(w.label, 160), w.total, w.latest, left(w.reasons, 200), w.said, w.is_hidden, w.starts_at
  from (
    select w.*, sort.turn, coalesce(c.total, 0) as total, c.latest, c.reasons, c.said, row_number() over (
      partition by sort.turn
      order by case when sort.turn = 2 and w.starts_at > now() - interval '12 hours' then w.starts_at end,
        coalesce(c.behind, 0), case when c.is_urgent then c.total end desc nulls last, w.kind = 'user' desc, coalesce(c.total, 0) desc,
        c.latest desc nulls last, w.id) as place
    from app.cases() w left join complaints c on c.kind = w.kind and c.id = w.id
    cross join lateral (select case when c.is_urgent and c.behind = 0 then 1 when w.is_hidden then 2 else 3 end) sort (turn)) w
  where w.place <= 300 -- of each: hundreds of newcomers' events that wait crowd out nobody's complaint
  order by w.turn, w.place;
end $$;

-- The whole of what was reported, also once it was changed or has gone: its words, and its files by bucket and name, or by the
-- address of another host. What is hidden though nobody complained is as it stands. Moderators learn whose it is: whoever threatens
-- somebody and then blocks them can't be found by them any more.
create function reported_content(p_type text, p_id uuid)
returns table (words text, pictures text[], author_id uuid, author_name text)
language plpgsql stable security definer set search_path = '' as $$
declare
  shown record;
begin
  perform app.require_admin();
  select w.words, w.pictures, w.author into shown from app.reported_words w where w.kind = p_type and w.id = p_id and app.may_judge(w.author);
  if not found and exists (select from app.cases(p_type, p_id)) then
    select r.text as words, r.pictures, r.author_id as author into shown from app.reportable r where r.kind = p_type and r.id = p_id;
  end if;
  if found then
    return query select shown.words, array(select coalesce(app.reported_file(url), url) from unnest(shown.pictures) url),
      shown.author, (select p.username from public.profiles p where p.id = shown.author);
  end if;
end $$;

-- Guests go by what they can no longer open. They are told by catch_up(), so that no decision fails with it.
create function app.tell_of_hosted(p_host uuid, p_kind text, p_no_longer text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  coming constant uuid[] := array(
    select e.id from public.events e
    where e.author_id = p_host and e.status = 'published' and e.deleted_at is null and (app.event_end(e) > now()) is not false);
begin
  delete from public.notifications n where n.event_id = any (coming) and n.type = p_no_longer;
  delete from app.untold_guests u where u.subject_id = any (coming);
  insert into app.untold_guests (subject_id, kind) select id, p_kind from unnest(coming) id;
end $$;
revoke execute on function app.tell_of_hosted from public;

-- No way back in, and nothing left to see. Bans and sessions are the sign-in's own.
create function app.remove_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into app.removed_people (user_id) select u.id from auth.users u where u.id = p_user on conflict do nothing;
  if not found then
    return;
  end if;
  update auth.users u set banned_until = now() + interval '100 years' where u.id = p_user;
  delete from auth.sessions s where s.user_id = p_user;
  -- Their own events and those where their words are counted, in one order: two who are removed at once would wait for each other.
  perform from public.profiles p where p.id = p_user for no key update;
  perform from public.events e
  where e.id in (
    select o.id from public.events o where o.author_id = p_user
    union all select c.event_id from public.live_checkins c where c.user_id = p_user
    union all select w.event_id from public.echoes w where w.user_id = p_user)
  order by e.id for no key update;
  with person as (
    update public.profiles p set deleted_at = now() where p.id = p_user and p.deleted_at is null returning p.id
  ), shown_events as (
    update public.events e set auto_hidden = true
    where e.author_id = p_user and e.deleted_at is null and not e.auto_hidden returning e.id
  ), shown_reels as (
    update public.reels r set auto_hidden = true
    where r.user_id = p_user and not r.is_deleted and not r.auto_hidden returning r.id
  )
  update app.removed_people r set profile_hidden = exists (select from person),
    events_hidden = array(select id from shown_events), reels_hidden = array(select id from shown_reels)
  where r.user_id = p_user;
  -- Open pages and lists hear that they are gone: hidden rows reach nobody's live feed. So do tickets for what was held back before.
  insert into public.event_removals (event_id, by_moderators)
  select e.id, true from public.events e where e.author_id = p_user and e.deleted_at is null
  on conflict do nothing;
  perform app.tell_of_hosted(p_user, 'event_cancelled', 'event_back');
  perform app.withhold_person(p_user, true);
  -- What repeats their words without naming them.
  delete from public.notifications n using public.echoes o
  where o.user_id = p_user and n.event_id = o.event_id and n.subject_id = o.id and n.type = 'echo' and n.actor_id is null;
  delete from public.notifications n using public.event_updates u
  where u.author_id = p_user and n.event_id = u.event_id and n.subject_id = u.id and n.type = 'event_update';
end $$;

create function app.restore_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  removed app.removed_people;
begin
  delete from app.removed_people r where r.user_id = p_user returning * into removed;
  if removed.user_id is null then
    return;
  end if;
  update auth.users u set banned_until = null where u.id = p_user;
  -- People who asked for the end of their account stay away.
  update public.profiles p set deleted_at = null
  where p.id = p_user and removed.profile_hidden and p.deletion_requested_at is null;
  delete from public.event_removals g using public.events e
  where e.author_id = p_user and e.id = g.event_id and e.deleted_at is null;
  update public.events e set auto_hidden = false where e.id = any (removed.events_hidden);
  update public.reels r set auto_hidden = false where r.id = any (removed.reels_hidden);
  perform app.tell_of_hosted(p_user, 'event_back', 'event_cancelled');
  perform app.withhold_person(p_user, false);
end $$;

-- Decides what still waits: what another moderator decided stays as it is. Nor does anybody overrule a complaint that came after they
-- had read the queue: p_seen is when the last one was written that they know of.
create function moderate_content(p_type text, p_id text, p_action text, p_seen timestamptz default null) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  target uuid := p_id::uuid;
  removed boolean := p_action = 'remove';
begin
  perform app.require_admin();
  if p_action is null or p_action not in ('restore', 'remove') then
    raise exception 'invalid input: unknown action' using errcode = '22023';
  end if;
  -- One at a time, so that the second sees what the first decided.
  perform pg_advisory_xact_lock(hashtextextended(concat_ws(' ', 'decision about', p_type, target), 0));
  if not exists (select from app.cases(p_type, target)) then
    raise exception 'invalid input: this does not wait for a decision any more' using errcode = '22023';
  elsif not removed and exists (
    select from app.open_complaints c where c.kind = p_type and c.id = target and c.created_at > p_seen) then
    raise exception 'invalid input: somebody has complained since' using errcode = '22023', detail = 'complained since';
  end if;
  case p_type
    when 'event' then
      if removed then
        -- With its dates to come, of which the app posts the next by itself.
        perform app.end_event(e.id, e.author_id, 'deleted', false) from public.events e where e.id = target;
        -- A fake one told its guests where to pay.
        perform app.withdraw_notices(n.id,
          '{event_update,rating,session_starting,now_playing,lineup_change,set_changed,act_off,event_held}')
        from app.nights_of(target) n where n.deleted_at is not null;
      else
        update public.events e set auto_hidden = false where e.id = target and e.auto_hidden;
        if found then
          perform app.tell_checked(target);
        end if;
      end if;
    when 'reel' then
      if removed then
        update public.reels r set is_deleted = true where r.id = target;
      else
        update public.reels r set auto_hidden = false where r.id = target;
      end if;
    when 'user' then
      if removed then
        perform app.remove_person(target);
      end if;
    else
      if removed then
        perform app.take_down(p_type, target);
      end if;
  end case;
  perform app.forget_reported(p_type, target);
  if not removed then
    insert into app.left_standing (kind, id) values (p_type, target) on conflict do nothing;
  end if;
  update public.reports r set resolved_at = now(), overruled = not removed
  where r.target_type = p_type and r.target_id = target and r.resolved_at is null;
  update public.reel_reports r set resolved_at = now(), overruled = not removed
  where p_type = 'reel' and r.reel_id = target and r.resolved_at is null;
  return true;
end $$;
