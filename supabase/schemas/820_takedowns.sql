-- Taking content down, for everybody and with its files, while moderators still read what was reported.
set search_path = public, extensions;

-- Takes reported content down. Chat lines and messages stay as empty rows, so that open pages are updated. Missions, questions and gigs stay
-- so that their owner or worker sees why they ended. Everything else is deleted.
create function app.take_down(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  target_table regclass;
begin
  case p_kind
    when 'line' then update public.event_chat_messages m set deleted = true where m.id = p_id;
    when 'message' then update public.messages m set deleted_at = coalesce(m.deleted_at, now()) where m.id = p_id;
    when 'mission' then
      update public.ad_campaigns c set status = 'ended', is_taken_down = true where c.id = p_id;
      perform app.notify('mission_down', p_id);
    when 'question' then update public.surveys s set is_active = false, is_taken_down = true where s.id = p_id;
    when 'gig' then
      update public.gig_posts g set active = false, withheld = true where g.id = p_id;
      perform app.notify('gig_doubt', a.id, null, array[a.worker_id]) from public.gig_acceptances a where a.gig_id = p_id;
      delete from public.notifications n using public.gig_acceptances a -- it quotes the gig
      where a.gig_id = p_id and n.recipient_id = a.worker_id and n.type = 'took_gig' and n.subject_id = p_id;
    when 'booking' then -- keeps the row, which is still a job or dispute
      update public.service_bookings b set pickup_address = null, dropoff_address = null, cargo_type = null, scheduled_at = null
      where b.id = p_id;
    when 'feedback' then -- also takes back its effect on the provider's trust
      update public.service_bookings b set sis_review = b.sis_review + app.change_trust(b.provider_id, -b.sis_review)
      from public.service_reviews r where r.id = p_id and b.id = r.booking_id and b.sis_review <> 0;
      delete from public.service_reviews r where r.id = p_id;
    when 'card' then
      -- Anybody can claim a card: if its text or picture is from a stranger, the host's line-up keeps the name without a link.
      update public.event_guests g set player_id = null from public.players p
      where g.player_id = p_id and p.id = p_id and not g.tags_account and p.claimer_id is distinct from p.created_by
        and p.claimer_id is not null;
      delete from public.event_guests g where g.player_id = p_id;
      delete from public.players p where p.id = p_id;
    else
      select r.source into target_table from app.reportable_content r where r.kind = p_kind and r.id = p_id;
      if found then -- else its author has deleted it
        execute format('delete from %s where id = $1', target_table) using p_id;
      end if;
  end case;
end $$;

-- Takes down all posts of a flooding user at an event and bans new ones for a day, since users can't block an alias. Returns the number of
-- posts.
-- - Posts under an alias and anonymous ones (requests, polls) go only with posts of the same kind: otherwise a host would see which named
--   posts disappear with them.
create function take_down_all(p_kind text, p_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  unnamed constant text[] := '{request,poll}';
  post app.event_posts;
  shown_as text; -- the author's id, or an alias
  other record;
  total integer := 0;
begin
  if not exists (select from app.event_posts p where p.kind = p_kind and p.news is not null limit 1) then
    raise exception 'invalid input: nothing of this kind is written at events' using errcode = '22023';
  end if;
  select * into post from app.event_posts p where p.kind = p_kind and p.id = p_id;
  if post.event_id is null or not app.can_moderate_event(post.event_id) then
    raise exception 'permission denied: only the team of the event takes this down' using errcode = '42501';
  -- The author is unknown because the account is deleted, or is one of the hosts: take down only this post.
  elsif post.author_id is null or app.is_public_host(post.author_id, post.event_id) then
    perform app.take_down(p_kind, p_id);
    return 1;
  end if;
  shown_as := app.person_card(post.author_id, post.event_id, post.identity_mode, p_at => post.created_at) ->> 'id';
  for other in
    select p.kind, p.id from app.event_posts p
    where p.event_id = post.event_id and p.author_id = post.author_id and p.news is not null
      and not (p.kind = 'line' and exists (select from public.event_chat_messages m where m.id = p.id and m.deleted))
      and case when p_kind = any (unnamed) then p.kind = p_kind
        else p.kind <> all (unnamed) and (p.kind = p_kind or shown_as = post.author_id::text)
          and app.person_card(p.author_id, p.event_id, p.identity_mode, p_at => p.created_at) ->> 'id' = shown_as end
  loop
    perform app.take_down(other.kind, other.id);
    total := total + 1;
  end loop;
  perform app.consume_quota(post.author_id::text, app.posting_ban_key(post.event_id, p_kind, post.identity_mode), '1 day');
  return total;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function take_down_all from public, anon, authenticated;
grant execute on function take_down_all to authenticated, service_role;
