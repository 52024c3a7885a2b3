-- Effects on other features when a profile changes, or a follow or block is made or removed. Each step is a function in the file of its
-- feature.
set search_path = public, extensions;

-- A profile changes

create function app.after_profile_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_deleted constant boolean := old.deleted_at is null and new.deleted_at is not null;
  is_restored constant boolean := old.deleted_at is not null and new.deleted_at is null;
  is_renamed constant boolean := old.username <> new.username;
  has_new_age constant boolean := (old.birth_date, old.birth_year, old.age) is distinct from (new.birth_date, new.birth_year, new.age);
  -- Visibility to strangers
  has_new_visibility constant boolean := (old.identity_mode, old.is_discoverable, old.is_beacon_active, old.deleted_at)
    is distinct from (new.identity_mode, new.is_discoverable, new.is_beacon_active, new.deleted_at);
begin
  if is_deleted or is_restored then
    perform app.recount_clubs_of_user(old, new);
  end if;
  if old.profile_gallery <> new.profile_gallery then
    perform app.queue_gallery_file_deletion(old, new);
  end if;
  if is_deleted or has_new_age and new.deleted_at is null then
    perform app.end_deals(old, new);
  end if;
  if has_new_age then
    perform app.store_former_birthday(old, new);
  end if;
  if is_renamed then
    perform app.update_links_to_profile(old, new);
  end if;
  if is_deleted then
    perform app.end_lifts_of_user(new.id);
    perform app.notify_of_team_gaps(new.id); -- reads the user's RSVPs, which app.sync_places_of_user cancels
  end if;
  if has_new_age then
    perform app.unlink_lifts_of_child(old, new);
  end if;
  if is_renamed or (old.identity_mode, old.is_beacon_active, old.beacon_expires_at)
      is distinct from (new.identity_mode, new.is_beacon_active, new.beacon_expires_at) then
    perform app.rename_in_notifications(old, new);
  end if;
  if is_deleted or is_restored then
    perform app.sync_places_of_user(old, new);
  end if;
  if (old.before_panic is null) <> (new.before_panic is null) or old.before_panic ->> 'at' <> new.before_panic ->> 'at' then
    perform app.sync_post_visibility(new.id);
  end if;
  if is_restored then
    perform app.delete_team_gap_notifications(old, new);
  end if;

  -- Broadcasts to open pages
  if has_new_visibility or (old.is_online, old.last_seen, old.beacon_expires_at)
      is distinct from (new.is_online, new.last_seen, new.beacon_expires_at) then
    perform app.broadcast_presence(old, new);
  end if;
  if old.updated_at <> new.updated_at then
    perform app.broadcast_profile_edit(old, new);
  end if;
  if is_renamed then
    perform app.broadcast_name(old, new);
  end if;
  if has_new_visibility or old.share_events <> new.share_events then
    perform app.broadcast_visibility(old, new);
  end if;
  if has_new_visibility then
    perform app.queue_broadcast('leaderboard_rt', 'leaders', new.id);
  end if;
  if new.vibe_score <> old.vibe_score and new.share_events and new.is_discoverable and new.identity_mode <> 'ghost' then
    perform app.queue_broadcast('leaderboard_rt', 'scores', new.id);
  end if;
  return null;
end $$;
create trigger t05_after_change after update on profiles for each row execute function app.after_profile_change();

-- A follow is made or removed

create trigger t96_queue_score_update after insert on follows referencing new table as moved
for each statement execute function app.queue_score_update_of_followed();
create trigger t96_queue_score_update_delete after delete on follows referencing old table as moved
for each statement execute function app.queue_score_update_of_followed();
create trigger cancel_lifts after delete on follows referencing old table as gone for each statement execute function app.unlink_lifts();

-- A block is made or removed

create trigger t60_broadcast_block after insert or delete on user_blocks for each row execute function app.broadcast_block();
create trigger request_deal_confirmation after insert or delete on user_blocks for each row execute function app.request_deal_confirmation();
create trigger t06_notify_of_team_absence after insert on user_blocks for each row execute function app.notify_of_team_absence('blocker_id');
create trigger t05_notify_passengers after insert on user_blocks for each row execute function app.notify_lifts_of_block();
create trigger keep_seat_ended after delete on user_blocks for each row execute function app.keep_seat_ended_after_unblock();
create trigger t61_broadcast_leaderboard after insert on user_blocks for each row execute function app.broadcast_leaderboard_after_block();

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
