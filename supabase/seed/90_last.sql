-- Activity feeds, in chronological order.
delete from activity_feed;
insert into activity_feed (recipient_id, actor_id, action_type, target_id, target_type, target_title, actor_username, actor_avatar, read, created_at)
select told.id, actor.id, deed.kind, deed.target_id, deed.target_type, deed.title, actor.username, actor.avatar_url,
  deed.at < now() - interval '1 day', deed.at
from (
  select a.user_id as actor_id, 'rsvp_going' as kind, e.id as target_id, 'event' as target_type, e.title, a.created_at as at, e.author_id
  from event_rsvps a join events e on e.id = a.event_id where a.status = 'going'
  union all
  select v.user_id, 'vibe_sent', e.id, 'event', e.title, v.created_at, e.author_id from event_vibes v join events e on e.id = v.event_id
  union all
  select c.user_id, 'check_in', e.id, 'event', e.title, c.checked_in_at, e.author_id from live_checkins c join events e on e.id = c.event_id
  union all
  select e.author_id, 'new_event', e.id, 'event', e.title, e.created_at, e.author_id from events e where e.status = 'published'
  union all
  select r.user_id, 'new_reel', r.id, 'reel', r.caption, r.created_at, null from reels r
) deed
join profiles actor on actor.id = deed.actor_id
join demo.accounts account on true
join profiles told on told.id = (select demo.person(username) from demo.people where role = account.role)
where told.id <> actor.id and deed.at > now() - interval '30 days' and (
  told.id = deed.author_id
  or deed.kind <> 'vibe_sent'
    and exists (select from follows f where f.follower_id = told.id and f.following_id = actor.id)
    and exists (select from follows f where f.follower_id = actor.id and f.following_id = told.id))
order by deed.at;

select demo.set_days();

-- Recalculates the users' scores.
do $$
declare
  one record;
begin
  for one in select id from profiles loop
    perform set_config('request.jwt.claims', jsonb_build_object('sub', one.id)::text, true);
    perform recompute_vibe_score(one.id);
  end loop;
  perform set_config('request.jwt.claims', '', true);
end $$;
