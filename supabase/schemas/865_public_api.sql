-- Functions of the public API that the app itself doesn't call: it writes to the tables directly. Any signed-in user may call them, with the
-- same policies and triggers.
set search_path = public, extensions;

-- Completes the sign-up. The profile usually exists already.
create function create_user_profile(p_payload jsonb) returns setof profiles
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (p_payload ->> 'id')::uuid;
begin
  perform app.require_self(me);
  if not exists (select from public.profiles p where p.id = me) then
    perform app.add_profile(u.id, coalesce(u.raw_user_meta_data, '{}'), u.email_confirmed_at is not null) from auth.users u where u.id = me;
  end if;
  return query select * from public.update_profile(me, (
    select coalesce(jsonb_object_agg(sent.key, sent.value), '{}') from jsonb_each(p_payload) sent
    where sent.key in ('username', 'display_name', 'city', 'gender', 'birth_year', 'birth_date', 'interests',
      'is_discoverable', 'wants_email', 'confirm_later')));
end $$;

create function drop_path_trace(
  p_user_id uuid, p_lat double precision, p_lon double precision, p_note text default null
) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.path_traces (user_id, lat, lon, note) values (p_user_id, p_lat, p_lon, p_note);
  return true;
end $$;

create function post_event_update(p_event_id uuid, p_author uuid, p_message text, p_type text default 'general')
returns event_updates
language plpgsql set search_path = '' as $$
declare
  stored public.event_updates;
begin
  perform app.require_self(p_author);
  insert into public.event_updates (event_id, author_id, message, update_type)
  values (p_event_id, p_author, p_message, coalesce(p_type, 'general'))
  returning id, event_id, p_author, message, body, content, update_type, media_url, is_pinned, created_at into stored;
  return stored;
end $$;

create function create_event_poll(p_event_id uuid, p_author_id uuid, p_question text, p_options jsonb)
returns event_polls
language plpgsql set search_path = '' as $$
declare
  stored public.event_polls;
begin
  perform app.require_self(p_author_id);
  insert into public.event_polls (event_id, author_id, question, options)
  values (p_event_id, p_author_id, p_question, p_options)
  returning id, event_id, question, options, p_author_id, schedule_slot, votes, vote_counts, null, allow_multi_choice,
    ends_at, created_at into stored;
  return stored;
end $$;

create function add_reel_comment(p_reel_id uuid, p_user_id uuid, p_body text) returns uuid
language plpgsql set search_path = '' as $$
declare
  stored uuid;
begin
  perform app.require_self(p_user_id);
  insert into public.reel_comments (reel_id, user_id, body) values (p_reel_id, p_user_id, p_body)
  returning id into stored;
  return stored;
end $$;

create function update_reel_caption(p_reel_id uuid, p_caption text) returns boolean
language plpgsql set search_path = '' as $$
begin
  update public.reels r set caption = left(p_caption, 500) where r.id = p_reel_id; -- the policy allows the caller's own
  if not found then
    raise exception 'permission denied: not your reel' using errcode = '42501';
  end if;
  return true;
end $$;

create function create_story(
  p_user_id uuid, p_url text, p_type text default 'image', p_expires_at timestamptz default null
) returns stories
language plpgsql set search_path = '' as $$
declare
  stored public.stories;
begin
  perform app.require_self(p_user_id);
  insert into public.stories (user_id, media_url, media_type, expires_at)
  values (p_user_id, p_url, coalesce(p_type, 'image'), p_expires_at)
  returning * into stored;
  return stored;
end $$;

create function create_business_profile(p_user_id uuid, p_name text) returns business_profiles
language plpgsql security invoker set search_path = '' as $$
declare
  business public.business_profiles;
begin
  perform app.require_self(p_user_id);
  insert into public.business_profiles (user_id, business_name) values (p_user_id, p_name)
  on conflict (user_id) do nothing;
  select * into business from public.business_profiles b where b.user_id = p_user_id;
  return business;
end $$;

-- Creates a campaign. The client creates its id, so that a repeated call creates one row.
create function create_campaign(p_payload jsonb) returns ad_campaigns
language plpgsql security invoker set search_path = '' as $$
declare
  campaign public.ad_campaigns := jsonb_populate_record(null::public.ad_campaigns, p_payload);
  stored public.ad_campaigns;
begin
  if not app.owns_business(campaign.business_id) then
    raise exception 'permission denied: not your business' using errcode = '42501';
  end if;
  insert into public.ad_campaigns as c
    (id, business_id, name, campaign_type, headline, subline, cta_text, cta_url, budget_total, start_date, end_date,
     status, targeting)
  values (
    coalesce(campaign.id, gen_random_uuid()), campaign.business_id, campaign.name, coalesce(campaign.campaign_type, 'event_promo'),
    coalesce(campaign.headline, ''), coalesce(campaign.subline, ''), coalesce(campaign.cta_text, 'Learn More'), campaign.cta_url,
    coalesce(campaign.budget_total, 0), campaign.start_date, campaign.end_date, coalesce(campaign.status, 'draft'),
    coalesce(campaign.targeting, '{}'))
  on conflict (id) do update set
    business_id = excluded.business_id, name = excluded.name, campaign_type = excluded.campaign_type,
    headline = excluded.headline, subline = excluded.subline, cta_text = excluded.cta_text, cta_url = excluded.cta_url,
    budget_total = excluded.budget_total, start_date = excluded.start_date, end_date = excluded.end_date,
    status = excluded.status, targeting = excluded.targeting
  returning c.* into stored;
  return stored;
end $$;

-- Checks only that the caller has released such a booking, which has paid the provider already.
create function increment_wallet_balance(user_id uuid, amount numeric) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (
    select from public.service_bookings b
    where b.client_id = auth.uid() and b.provider_id = increment_wallet_balance.user_id
      and b.status = 'completed' and b.amount_cents = increment_wallet_balance.amount * 100) then
    raise exception 'permission denied: no such booking of yours' using errcode = '42501';
  end if;
  return true;
end $$;

-- Checks only that the caller has released a booking, which has changed the provider's trust already.
create function update_sis_score(
  user_id uuid, check_in_reliable boolean, cargo_intact boolean, social_positive boolean
) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (
    select from public.service_bookings b
    where b.client_id = auth.uid() and b.provider_id = update_sis_score.user_id and b.status = 'completed') then
    raise exception 'permission denied: no finished job of this person for you' using errcode = '42501';
  end if;
  return true;
end $$;

create function submit_event_rating(p_event_id uuid, p_user_id uuid, p_rating integer, p_review text default null)
returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_ratings (event_id, user_id, rating, review)
  values (p_event_id, p_user_id, p_rating, p_review)
  on conflict (event_id, user_id) do update set rating = excluded.rating, review = excluded.review;
  return true;
end $$;

create function add_pulse_request(p_event_id uuid, p_user_id uuid, p_content text) returns pulse_requests
language plpgsql set search_path = '' as $$
declare
  request public.pulse_requests;
begin
  perform app.require_self(p_user_id);
  insert into public.pulse_requests (event_id, user_id, content) values (p_event_id, p_user_id, p_content)
  returning id, event_id, p_user_id, content, vote_count, is_live, created_at into request;
  return request;
end $$;

-- Returns a request with its number of votes. The vote was counted when it was stored.
create function increment_pulse_votes(p_request_id uuid) returns pulse_requests
language plpgsql stable set search_path = '' as $$
declare
  request public.pulse_requests;
begin
  select r.id, r.event_id, null, r.content, r.vote_count, r.is_live, r.created_at into request
  from public.pulse_requests r where r.id = p_request_id;
  return request;
end $$;

create function add_gallery_item(p_event_id uuid, p_user_id uuid, p_url text, p_type text default 'image')
returns event_gallery
language plpgsql set search_path = '' as $$
declare
  item public.event_gallery;
begin
  perform app.require_self(p_user_id);
  insert into public.event_gallery (event_id, user_id, url, media_type)
  values (p_event_id, p_user_id, p_url, coalesce(p_type, 'image'))
  returning id, event_id, p_user_id, url, media_type, like_count, created_at into item;
  return item;
end $$;

-- Stores a Touch Down. Without an identity mode the trigger stores the user's current one.
create function check_in_live(p_event_id uuid, p_user_id uuid, p_lat double precision, p_lon double precision)
returns boolean
language plpgsql set search_path = '' as $$
declare
  ends_at timestamptz;
begin
  perform app.require_self(p_user_id);
  select app.event_end(e) into ends_at from public.events e where e.id = p_event_id;
  insert into public.live_checkins (event_id, user_id, lat, lon, expires_at)
  values (p_event_id, p_user_id, p_lat, p_lon, case when ends_at > now() then ends_at else now() + interval '4 hours' end)
  on conflict (event_id, user_id) do update
  set lat = excluded.lat, lon = excluded.lon, checked_in_at = excluded.checked_in_at,
    expires_at = excluded.expires_at, identity_mode = excluded.identity_mode;
  return true;
end $$;

-- Execute privileges
revoke execute on function
  create_user_profile, drop_path_trace, post_event_update, create_event_poll, add_reel_comment, update_reel_caption, create_story,
  create_business_profile, create_campaign, increment_wallet_balance, update_sis_score, submit_event_rating, add_pulse_request,
  increment_pulse_votes, add_gallery_item, check_in_live
from public, anon, authenticated;
grant execute on function
  create_user_profile, drop_path_trace, post_event_update, create_event_poll, add_reel_comment, update_reel_caption, create_story,
  create_business_profile, create_campaign, increment_wallet_balance, update_sis_score, submit_event_rating, add_pulse_request,
  increment_pulse_votes, add_gallery_item, check_in_live
to authenticated, service_role;
