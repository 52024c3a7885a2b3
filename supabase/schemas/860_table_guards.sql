-- Rules for all tables: the size of values, rows per hour, and no writes by removed users.
-- - A later file that adds a table or a column ends with `select app.guard_every_table();`.
-- - A new column is granted by name: `grant select (mood) on events to anon, authenticated;`.
set search_path = public, extensions;

-- Limits for stored values. The last row that matches a column ("table.column", % = any text) applies. `maximum` is the length of a text,
-- or the bytes of a list or JSON; `max_entries` the length of a list.
create table app.value_limits (
  id integer generated always as identity primary key,
  kind text not null check (kind in ('text', 'list', 'json')),
  maximum integer not null,
  max_entries integer not null default 100,
  content text check (content in ('texts', 'records', 'numbers', 'an object')), -- the form that the app expects
  column_patterns text[] not null
);
comment on table app.value_limits is 'rules';

insert into app.value_limits (kind, maximum, column_patterns) values
  -- Names, titles, keys and all other texts
  ('text', 200, '{%}'),
  ('text', 500, '{%address,notifications.title,security_logs.user_agent}'),
  ('text', 2000, '{%url,%.thumbnail,%avatar,%.website,events.cover_image,profiles.push_token}'),
  ('text', 5000, '{%.description,%.bio,%.body,%.message,%.content,%.text,%.notes,%.note,%.judge_notes,%.comment,%.reason,%.project_desc,events.price}'),
  -- People and crews
  ('text', 300, '{profiles.%}'),
  ('text', 60, '{profiles.display_name,profiles.real_name,profiles.first_name,profiles.surname,profiles.clan_name,crews.name}'),
  ('text', 200, '{profiles.bio}'),
  ('text', 2000, '{profiles.avatar_url,profiles.cover_url,profiles.push_token}'),
  ('text', 280, '{crews.description}'),
  ('text', 120, '{path_traces.note}'),
  -- Posts, messages and comments
  ('text', 4000, '{messages.body}'),
  ('text', 1000, '{echoes.body,reel_comments.body}'),
  ('text', 500, '{event_chat_messages.message,reels.caption,stories.caption}'),
  ('text', 300, '{event_ratings.review}'),
  ('text', 280, '{player_match_ratings.note}'),
  ('text', 160, '{surveys.question}'),
  ('text', 120, '{event_playlist_tracks.dedication}'),
  ('text', 80, '{reports.reason}'),
  ('text', 2000, '{reports.details}'), -- for all text of one reporter
  ('text', 200, '{pulse_requests.content}'),
  ('text', 40, '{event_reactions.reaction_key}'),
  ('text', 16, '{event_moment_reactions.emoji,messages.reaction}'),
  -- Bookings, gigs and campaigns
  ('text', 2000, '{service_bookings.%,disputes.%,service_reviews.%,gig_posts.%}'),
  -- Logs
  ('text', 300, '{client_errors.message}'),
  ('text', 80, '{client_errors.label,security_logs.event_type}'),
  ('text', 40, '{analytics_events.event}'),
  -- Lists
  ('list', 20000, '{%}');

-- Some years of photos.
insert into app.value_limits (kind, maximum, max_entries, column_patterns) values ('list', 100000, 500, '{profiles.profile_gallery}');

insert into app.value_limits (kind, maximum, content, column_patterns) values
  ('json', 100000, null, '{%}'),
  ('json', 8000, 'an object', '{client_errors.%,security_logs.%,analytics_events.%,ad_campaigns.targeting}'),
  -- Loaded by every visitor of the feed.
  ('json', 20000, 'an object', '{events.%}'),
  ('json', 10000, 'an object', '{reels.metadata}'),
  ('json', 4000, 'an object', '{surveys.audience}'),
  ('json', 20000, 'an object', '{business_page_blocks.config}'),
  ('json', 20000, 'texts', '{events.tags,events.media_urls}'),
  ('json', 20000, 'records', '{events.media,events.rsvp_tiers}'),
  ('json', 60000, 'records', '{events.schedule}'),
  ('json', 20000, 'records', '{profiles.siblings,profiles.emergency_contacts,routes.steps,routes.stops}'),
  -- Loaded by every visitor of the event.
  ('json', 4000, 'texts', '{event_polls.options}'),
  ('json', 4000, 'an object', '{event_polls.schedule_slot}'),
  ('json', 20000, 'numbers', '{event_poll_votes.option_ids,user_deep_profile.hour_buckets,user_deep_profile.day_buckets}'),
  ('json', 100000, 'records', '{event_vendors.menu_items,sport_teams.players}'),
  ('json', 100000, 'an object', '{players.metrics,notifications.data}');

-- Rows per user and hour, far more than the busiest honest user needs. Tables that aren't listed have 60. Null = only the database writes
-- the table, without a limit.
create table app.hourly_row_limits (
  name text primary key,
  maximum integer
);
comment on table app.hourly_row_limits is 'rules';

insert into app.hourly_row_limits values
  ('event_checkins', 20000), -- a festival's entrances, all signed in as its host
  ('service_bookings', 20), -- each stays with its provider until it is completed
  ('event_chat_messages', 1200),
  ('messages', 1200),
  -- Views
  ('reel_views', 2000),
  ('event_views', 2000),
  ('event_moment_views', 1000),
  ('story_views', 1000),
  -- Likes, saves and follows
  ('event_vibes', 500),
  ('event_reactions', 500),
  ('event_gallery_likes', 500),
  ('event_guest_likes', 500),
  ('event_moment_reactions', 500),
  ('echo_likes', 500),
  ('media_likes', 500),
  ('reel_likes', 500),
  ('reel_comment_likes', 500),
  ('sport_media_likes', 500),
  ('saved_events', 500),
  ('saved_reels', 500),
  ('follows', 300),
  ('user_blocks', 300), -- after a wave of spam
  -- Gifts: the cheapest costs 10 coins
  ('coin_ledger', 500),
  ('diamond_ledger', 500),
  -- Votes
  ('event_crowd_votes', 500),
  ('event_poll_votes', 500),
  ('event_track_votes', 500),
  ('pulse_votes', 500),
  ('match_predictions', 500),
  ('player_match_ratings', 500),
  ('tournament_role_votes', 500),
  -- A programme entered in an afternoon
  ('event_lineup', 500),
  ('event_stages', 500),
  ('event_sessions', 500),
  ('event_speakers', 500),
  ('event_setlists', 500),
  ('event_now_playing', 500),
  ('event_vendors', 500),
  ('event_teams', 500),
  ('event_judge_scores', 500),
  ('event_guests', 500),
  ('event_awards', 500),
  ('route_steps', 500),
  ('business_page_blocks', 500), -- stored again with each change of the page
  -- A league with its squads
  ('players', 500),
  ('player_team_spells', 500),
  ('sport_teams', 500),
  ('sport_athletes', 500),
  ('sport_groups', 500),
  ('sport_matches', 500),
  ('sport_individual_results', 500),
  ('sport_league_table', 500),
  ('sport_top_performers', 500),
  ('sport_match_events', 1000),
  ('sport_live_commentary', 1000),
  -- A night's photos
  ('event_gallery', 500),
  ('sport_media', 500),
  -- Invitations
  ('crew_invites', 300),
  ('club_invitations', 300),
  -- Written by the database only
  ('activity_feed', null),
  ('event_traffic_routes', null),
  ('event_removals', null),
  ('notifications', null),
  ('campaign_analytics', null);

-- Texts that other users read. They can't contain refused terms (106_refused_words.sql), unless the list is changed after they were posted.
-- Reports and disputes aren't here, because they quote what others wrote.
create table app.posted_texts (
  table_name text primary key,
  column_names text[] not null
);
comment on table app.posted_texts is 'rules';

insert into app.posted_texts values
  -- People and groups
  ('profiles', '{username,display_name,bio,location,city,interests,career_title,career_description,looks_description,gender,hair_style,
    body_type,skin_tone,outfit_vibe,looking_for}'),
  ('crews', '{name,description}'),
  ('clubs', '{name,short_name,bio,home_ground,city}'),
  ('club_invitations', '{message}'),
  ('club_memberships', '{display_name}'),
  ('competitions', '{name,region}'),
  ('seasons', '{name}'),
  ('players', '{full_name,known_as,headline,nationality,own_region,primary_position}'),
  ('player_match_ratings', '{note}'),
  ('player_team_spells', '{club_name,position}'),
  -- Events and their programme
  ('events', '{title,description,category,categories,venue_name,address,city,price,host_name,organizer_name,tags,rsvp_tiers,schedule,secret_act,
    match_card}'),
  ('event_series', '{name,description}'),
  ('event_updates', '{message,body,content}'),
  ('event_lineup', '{name,role,bio,stage}'),
  ('event_stages', '{name,description}'),
  ('event_sessions', '{title,speaker,room,description}'),
  ('event_speakers', '{name,bio}'),
  ('event_setlists', '{song_title}'),
  ('event_now_playing', '{artist_name,song_title}'),
  ('event_vendors', '{name,description,menu_items}'),
  ('event_guests', '{guest_name,role,award}'),
  ('event_awards', '{category,award_label,recipient_name,recipient_club_name,stat_label,season,notes}'),
  ('event_teams', '{name,project_title,project_desc,tech_stack,members,judge_notes}'),
  ('event_judge_scores', '{participant_name,notes}'),
  ('sport_groups', '{name}'),
  ('sport_teams', '{name,short_name,players}'),
  ('sport_athletes', '{name}'),
  ('sport_matches', '{round,match_data}'),
  ('sport_individual_results', '{discipline}'),
  ('sport_match_events', '{player_name}'),
  ('sport_live_commentary', '{text,body}'),
  ('sport_media', '{caption}'),
  ('sport_league_table', '{team_name}'),
  ('sport_top_performers', '{player_name}'),
  -- Posts and messages
  ('messages', '{body,reaction}'), -- a reaction may be any short text
  ('echoes', '{body}'),
  ('event_chat_messages', '{message}'),
  ('event_moments', '{caption}'),
  ('event_polls', '{question,options}'),
  ('event_playlist_tracks', '{title,artist,dedication}'),
  ('event_carpools', '{departure_area,note}'),
  ('event_ratings', '{review}'),
  ('pulse_requests', '{content}'),
  ('reels', '{caption,sound_name,metadata}'),
  ('reel_comments', '{body}'),
  ('stories', '{caption}'),
  ('routes', '{title,description,steps,stops}'),
  -- Businesses and services
  ('business_profiles', '{business_name,tagline,description}'),
  ('business_page_blocks', '{config}'),
  ('ad_campaigns', '{name,headline,subline,cta_text}'),
  ('surveys', '{title,question,options}'),
  ('governance_proposals', '{title,description}'),
  ('gig_posts', '{title,description,time_window}'),
  ('service_nodes', '{service_type}'),
  ('service_reviews', '{comment}'),
  ('service_bookings', '{cargo_type,pickup_address,dropoff_address}');

-- Triggers

-- Returns the last IP address of a header, to which proxies append theirs, without the part that varies: a device has many IPv6 addresses.
create function app.ip_network(p_header text) returns text
language plpgsql immutable set search_path = '' as $$
declare
  address inet;
begin
  address := regexp_replace(p_header, '^(.*,)? *(::ffff:(?=.*\.))?', '');
  return network(set_masklen(address, case family(address) when 4 then 32 else 64 end));
exception when data_exception then
  return null;
end $$;

create function app.client_ip_network() returns text
language plpgsql stable set search_path = '' as $$
declare
  headers jsonb := nullif(current_setting('request.headers', true), '');
begin
  return app.ip_network(coalesce(headers ->> 'cf-connecting-ip', headers ->> 'x-forwarded-for'));
end $$;

-- Drops further log rows without an error: after 20 per request, and after 1,000 a day per user or IP address. Signed-out users can add
-- logs too.
create function app.ignore_log_flood() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  who constant text := coalesce(auth.uid()::text, app.client_ip_network(), 'guests');
  in_request integer := coalesce(nullif(current_setting('app.logs', true), '')::integer, 0) + 1;
begin
  if in_request > 20 or app.quota_used(who, 'logs', '1 day') >= 1000 then
    return null;
  end if;
  perform set_config('app.logs', in_request::text, true);
  perform app.consume_quota(who, 'logs', '1 day');
  return new;
end $$;

-- Functions

-- Returns whether a list is short enough and has no null entries.
create function app.is_list_within_limits(p_list anyarray, p_max_bytes integer, p_max_entries integer) returns boolean
language plpgsql immutable strict parallel safe set search_path = '' as $$
begin
  return cardinality(p_list) <= p_max_entries and coalesce(array_ndims(p_list), 1) = 1 and pg_column_size(p_list) <= p_max_bytes
    and array_position(p_list, null) is null;
end $$;

-- Returns whether a JSON value is small enough and has the expected form. Records are objects of plain values. Extreme numbers are refused:
-- 1e100000 takes ten bytes here, and 100,000 characters in a response.
create function app.is_json_within_limits(p_json jsonb, p_max_bytes integer, p_content text default '') returns boolean
language plpgsql immutable strict parallel safe set search_path = '' as $$
begin
  if pg_column_size(p_json) > p_max_bytes
    or p_json @? 'strict $.** ? (@.type() == "number" && (@.abs() > 1e40 || @.abs() > 0 && @.abs() < 1e-40))'
    or octet_length(p_json::text) > 2 * p_max_bytes
  then
    return false;
  end if;
  if p_content in ('', 'an object') then
    return p_content = '' or jsonb_typeof(p_json) = 'object';
  end if;
  return jsonb_typeof(p_json) = 'array' and jsonb_array_length(p_json) <= 100 and not case p_content
    when 'texts' then p_json @? 'strict $[*] ? (@.type() != "string")'
    when 'numbers' then p_json @? 'strict $[*] ? (@.type() != "number")'
    else p_json @? 'strict $[*] ? (@.type() != "object")' or p_json @? 'strict $[*].* ? (@.type() == "object" || @.type() == "array")'
  end;
end $$;

-- Returns the condition under which a column's value is refused, and the error text; null if there is no limit.
create function app.column_limit(p_table text, p_column text, p_type text, out too_much text, out why text)
language plpgsql stable set search_path = '' as $$
declare
  column_path text := p_table || '.' || p_column;
  rule app.value_limits;
begin
  select * into rule from app.value_limits l
  where column_path like any (l.column_patterns)
    and l.kind = case when p_type = 'text' then 'text' when p_type = 'jsonb' then 'json' when p_type like '%[]' then 'list' end
  order by l.id desc limit 1;
  why := replace(p_column, '_', ' ') || ' ';
  if column_path = 'event_polls.votes' then -- grows with the votes
    return;
  elsif rule.kind = 'text' then
    too_much := format('char_length(new.%I) > %s', p_column, rule.maximum);
    why := why || format('has at most %s letters', rule.maximum);
  elsif rule.kind = 'list' then
    too_much := format('not app.is_list_within_limits(new.%I, %s, %s)', p_column, rule.maximum, rule.max_entries);
    why := why || format('has at most %s entries', rule.max_entries);
  elsif rule.kind = 'json' then
    too_much := format('not app.is_json_within_limits(new.%I, %s, %L)', p_column, rule.maximum, coalesce(rule.content, ''));
    why := why || case when rule.content in ('texts', 'records', 'numbers')
      then 'has at most 100 ' || rule.content else 'is too large or of another form' end;
  elsif p_type = 'numeric' then
    too_much := format('abs(%1$I) >= 1e15 or scale(%1$I) > 40', p_column);
    why := why || 'is too large';
  elsif column_path = 'events.recurrence_interval' then
    too_much := format('%I not between 0 and 1000', p_column);
    why := why || 'is not between 0 and 1000';
  elsif p_type = 'integer' then -- leaves room for calculations
    too_much := format('%I not between -1000000000 and 1000000000', p_column);
    why := why || 'is too large';
  elsif p_column ~ '(^|_)(lat|latitude|lon|longitude)$' then
    too_much := format('%I not between -%2$s and %2$s', p_column, case when p_column ~ 'lat' then 90 else 180 end);
    why := why || 'is not on earth';
  elsif p_table = 'events' and p_type = 'date' then
    too_much := format('%I not between ''2020-01-01'' and ''2099-12-31''', p_column);
    why := why || 'is not between 2020 and 2100';
  elsif p_type in ('date', 'timestamp with time zone') then -- clients can't parse 'infinity'
    too_much := format('not isfinite(%I)', p_column);
    why := why || 'is no date';
  end if;
end $$;

-- Refuses requests with the token of an ended session, which stays valid for up to an hour. The platform calls this before each REST
-- request.
create function app.refuse_signed_out() returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_signed_out() then
    raise exception 'permission denied: %', case when app.is_removed() then 'this account was removed by a moderator'
      else 'you were signed out, sign in again' end using errcode = '42501';
  end if;
end $$;

create function app.guard_every_table() returns void
language plpgsql set search_path = '' as $$
declare
  each record;
begin
  for each in
    select c.oid::regclass as name, c.relname, (
      select string_agg(distinct quote_ident(own[1]), ', ') from pg_policy p, regexp_matches(
        pg_get_expr(coalesce(p.polwithcheck, p.polqual), p.polrelid), '\((\w+) = \( SELECT auth\.uid\(\) AS uid\)\)', 'g') own
      where p.polrelid = c.oid and p.polcmd in ('a', '*')) as persons, c.relname in ('client_errors', 'security_logs', 'analytics_events') as is_log, (
      select coalesce(max(r.maximum), case when count(*) = 0 then 60 end) from app.hourly_row_limits r where r.name = c.relname) as maximum, (
      select string_agg(format('when %s then app.refuse(%L)', l.too_much, l.why), ' ' order by a.attnum)
      from pg_attribute a, app.column_limit(c.relname, a.attname, format_type(a.atttypid, null)) l
      where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and l.too_much !~ 'new\.') as numbers, l.texts, l.text_columns,
      (select t.column_names from app.posted_texts t where t.table_name = c.relname) as posted
    from pg_class c cross join lateral (
      select string_agg(format('when %s then app.refuse(%L)', l.too_much, l.why), ' ' order by a.attnum) as texts,
        string_agg(quote_ident(a.attname), ', ' order by a.attnum) as text_columns
      from pg_attribute a, app.column_limit(c.relname, a.attname, format_type(a.atttypid, null)) l
      where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and l.too_much ~ 'new\.') l
    where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p')
  loop
    execute format('alter table %1$s drop constraint if exists limits; drop trigger if exists t10_check_limits on %1$s', each.name);
    if each.numbers is not null then -- not valid: checks new values without a scan of the table
      execute format('alter table %s add constraint limits check (case %s else true end) not valid', each.name, each.numbers);
    end if;
    -- A check constraint would measure all texts again on each update, for example of a like count. The condition raises the error itself, so
    -- the function is never called.
    if each.texts is not null then
      execute format('create trigger t10_check_limits after insert or update of %s on %s for each row
        when (not (case %s else true end)) execute function app.refuse_removed_user()', each.text_columns, each.name, each.texts);
    end if;
    -- Checks only new texts: an event with an older one can still be moved. Before other triggers, because one hides an event's secret act.
    if each.posted is not null then
      execute format('create or replace trigger t10_refuse_words before insert on %1$s for each row
        when (pg_trigger_depth() = 0 and auth.uid() is not null and not app.require_allowed_words(concat_ws(''. '', %2$s)))
        execute function app.refuse_removed_user();
        create or replace trigger t10_refuse_words_update before update of %3$s on %1$s for each row
        when (pg_trigger_depth() = 0 and auth.uid() is not null and not app.require_allowed_words(concat_ws(''. '', %4$s)))
        execute function app.refuse_removed_user()', each.name,
        (select string_agg(format('new.%I', name), ', ') from unnest(each.posted) name),
        (select string_agg(quote_ident(name), ', ') from unnest(each.posted) name),
        (select string_agg(format('nullif(new.%1$I, old.%1$I)', name), ', ') from unnest(each.posted) name));
    end if;
    -- Checks the request's own statement, not those of triggers.
    execute format('create or replace trigger t10_refuse_removed_user before insert or update or delete on %s
      for each statement when (pg_trigger_depth() = 0) execute function app.refuse_removed_user()', each.name);
    -- Users with access to a whole table can also read xmin, the transaction that wrote a row. "Disappear now" writes the profile and the
    -- event in one transaction, which would link them. Access by column excludes xmin.
    perform app.revoke_column_access(each.relname, '{}');
    if each.persons is not null then -- runs before all other triggers
      execute format('create or replace trigger t10_refuse_other_user before insert or update of %2$s on %1$s for each row when (app.is_client())
        execute function app.refuse_other_user(%2$s)', each.name, each.persons);
    end if;
    execute format('drop trigger if exists t30_limit_rows on %1$s; drop trigger if exists t95_limit_rows on %1$s', each.name);
    if each.is_log then
      execute format('create trigger t30_limit_rows before insert on %s for each row when (pg_trigger_depth() = 0)
        execute function app.ignore_log_flood()', each.name);
    elsif each.maximum is not null then
      execute format('create trigger t30_limit_rows before insert on %1$s for each row
        when (pg_trigger_depth() = 0 and auth.uid() is not null) execute function app.limit_rows(%2$s);
        create trigger t95_limit_rows after insert on %1$s referencing new table as added for each statement
        when (pg_trigger_depth() = 0 and auth.uid() is not null) execute function app.limit_rows(%2$s)', each.name, each.maximum);
    end if;
  end loop;
end $$;

-- For every table

-- These columns would reveal which member of the team works at the event.
select app.revoke_column_access('event_updates', '{author_id}');

select app.revoke_column_access('event_guests', '{added_by,tags_account}');

select app.revoke_column_access('event_awards', '{created_by}');

select app.revoke_column_access('event_teams', '{leader_id}');

select app.revoke_column_access('sport_live_commentary', '{author_id}');

select app.revoke_column_access('sport_media', '{uploader_id}');

select app.guard_every_table();

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.is_list_within_limits, app.is_json_within_limits, app.refuse_signed_out to anon, authenticated;
