-- What follows in other features when a profile changes, or a follow or block is made or removed. Each step is a function in the file of its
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
  -- How strangers see the user
  has_new_visibility constant boolean := (old.identity_mode, old.is_discoverable, old.is_beacon_active, old.deleted_at)
    is distinct from (new.identity_mode, new.is_discoverable, new.is_beacon_active, new.deleted_at);
begin
  if is_deleted or is_restored then
    perform app.count_clubs_of(old, new);
  end if;
  if old.profile_gallery <> new.profile_gallery then
    perform app.drop_gallery_files(old, new);
  end if;
  if is_deleted or has_new_age and new.deleted_at is null then
    perform app.end_deals(old, new);
  end if;
  if has_new_age then
    perform app.keep_birthday(old, new);
  end if;
  if is_renamed then
    perform app.lead_to_new_name(old, new);
  end if;
  if is_deleted then
    perform app.leave_lifts(new.id);
    perform app.tell_team_gaps(new.id); -- reads the user's RSVPs, which settle_places cancels
  end if;
  if has_new_age then
    perform app.part_young(old, new);
  end if;
  if is_renamed or (old.identity_mode, old.is_beacon_active, old.beacon_expires_at)
      is distinct from (new.identity_mode, new.is_beacon_active, new.beacon_expires_at) then
    perform app.rename_in_news(old, new);
  end if;
  if is_deleted or is_restored then
    perform app.settle_places(old, new);
  end if;
  if (old.before_panic is null) <> (new.before_panic is null) or old.before_panic ->> 'at' <> new.before_panic ->> 'at' then
    perform app.settle_posts_of(new.id);
  end if;
  if is_restored then
    perform app.stay_on_teams(old, new);
  end if;

  -- Broadcasts to open pages
  if has_new_visibility or (old.is_online, old.last_seen, old.beacon_expires_at)
      is distinct from (new.is_online, new.last_seen, new.beacon_expires_at) then
    perform app.signal_profile(old, new);
  end if;
  if old.updated_at <> new.updated_at then
    perform app.signal_edit(old, new);
  end if;
  if is_renamed then
    perform app.signal_name(old, new);
  end if;
  if has_new_visibility or old.share_events <> new.share_events then
    perform app.tell_hiding(old, new);
  end if;
  if has_new_visibility then
    perform app.note_news('leaderboard_rt', 'leaders', new.id);
  end if;
  if new.vibe_score <> old.vibe_score and new.share_events and new.is_discoverable and new.identity_mode <> 'ghost' then
    perform app.note_news('leaderboard_rt', 'scores', new.id);
  end if;
  return null;
end $$;
create trigger follow_changes after update on profiles for each row execute function app.after_profile_change();

-- A follow is made or removed

create trigger z_note_followers after insert on follows referencing new table as moved
for each statement execute function app.note_followers();
create trigger z_note_followers_gone after delete on follows referencing old table as moved
for each statement execute function app.note_followers();
create trigger part_lifts after delete on follows referencing old table as gone for each statement execute function app.part_lifts();

-- A block is made or removed

create trigger tell_block after insert or delete on user_blocks for each row execute function app.tell_block();
create trigger doubt_deals after insert or delete on user_blocks for each row execute function app.doubt_deals();
create trigger leave_team after insert on user_blocks for each row execute function app.leave_team('blocker_id');
create trigger leave_lifts after insert on user_blocks for each row execute function app.notify_lifts_of_block();
create trigger bring_no_seat_back after delete on user_blocks for each row execute function app.bring_no_seat_back();
create trigger tell_board after insert on user_blocks for each row execute function app.tell_board_of_block();

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
