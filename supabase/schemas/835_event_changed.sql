-- Effects on other features when an event or an RSVP changes. Each step is a function in the file of its feature.
set search_path = public, extensions;

-- An event changes

create trigger count_stops after insert or delete or update of series_id, city, status, deleted_at, auto_hidden on events
for each row execute function app.count_stops();
create trigger t70_refuse_foreign_series before insert or update of series_id, competition_id on events
for each row when (app.is_client()) execute function app.refuse_foreign_series();
create trigger t91_store_full_tiers before insert or update of rsvp_tiers on events for each row execute function app.store_full_tiers();
create trigger t40_copy_setup_to_next_night after insert on events for each row
when (current_setting('app.night_before', true) <> '') execute function app.copy_setup_to_next_night();
create trigger t50_sync_activity after update on events for each row
when (old.title <> new.title or old.auto_hidden <> new.auto_hidden or old.deleted_at is null and new.deleted_at is not null)
execute function app.sync_post_activity('new_event');
create trigger t93_move_programme before update of event_date, event_time on events for each row
when ((old.event_date, old.event_time) is distinct from (new.event_date, new.event_time)) execute function app.move_programme();
create trigger t90_keep_tiers_with_holders before update of rsvp_tiers on events for each row
when (old.rsvp_tiers is distinct from new.rsvp_tiers) execute function app.keep_tiers_with_holders();
create trigger t40_update_careers after update of status, deleted_at, event_date, event_time on events
  for each row when (
    (old.status, old.deleted_at, old.event_date, old.event_time)
    is distinct from (new.status, new.deleted_at, new.event_date, new.event_time))
  execute function app.after_career_data_change();

create function app.after_event_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_deleted constant boolean := old.deleted_at is null and new.deleted_at is not null;
  is_off constant boolean := old.status = 'published' and old.deleted_at is null and (new.status <> 'published' or is_deleted);
  is_suspended_or_restored constant boolean := old.auto_hidden <> new.auto_hidden;
  has_moved constant boolean := (old.event_date, old.event_time) is distinct from (new.event_date, new.event_time);
begin
  if old.category is distinct from new.category then
    perform app.after_category_change(old, new);
  end if;
  if is_deleted or (old.media, old.media_urls, old.cover_url, old.cover_image, old.image_url)
      is distinct from (new.media, new.media_urls, new.cover_url, new.cover_image, new.image_url) then
    perform app.queue_event_file_deletion(old, new);
  end if;
  if (old.capacity, old.max_attendees, old.is_sold_out, old.rsvp_tiers, old.welcomes_newcomers)
      is distinct from (new.capacity, new.max_attendees, new.is_sold_out, new.rsvp_tiers, new.welcomes_newcomers) then
    perform app.after_capacity_change(old, new);
  end if;
  if old.event_date is distinct from new.event_date then
    perform app.after_event_postponed(old, new);
  elsif (old.end_date, old.end_time) is distinct from (new.end_date, new.end_time) and new.here_count > 0 then
    perform app.extend_stays(old, new);
  end if;
  if is_suspended_or_restored then
    perform app.store_suspended_event_snapshot(old, new);
  end if;
  if is_deleted or is_suspended_or_restored or old.title is distinct from new.title then
    perform app.sync_event_title_on_reels(old, new);
  end if;
  if is_deleted then
    perform app.broadcast_event_removal(old, new);
    perform app.notify_lifts_of_deleted_event(old, new);
  end if;
  if has_moved or (old.status = 'cancelled') <> (new.status = 'cancelled') then
    perform app.postpone_matches(old, new);
  end if;
  if is_deleted or (old.status = 'cancelled') <> (new.status = 'cancelled') then
    perform app.recount_clubs_of_event(old, new);
  end if;

  -- Notifications and broadcasts
  if is_off then
    perform app.notify_of_cancellation(old, new);
  elsif old.status = 'published' and new.status = 'published' and new.deleted_at is null then
    perform app.notify_of_event_change(old, new); -- checks which columns changed
  end if;
  if is_deleted or is_suspended_or_restored or has_moved or (old.status, old.next_event_id) is distinct from (new.status, new.next_event_id) then
    perform app.correct_next_night_in_notifications(old, new);
  end if;
  if is_suspended_or_restored and not new.auto_hidden then
    perform app.broadcast_event_restored(old, new);
  end if;
  return null;
end $$;
create trigger t05_after_change after update on events for each row when (not new.only_counted) execute function app.after_event_change();

-- Notifies the guests when the host deletes an event's row, but not when it is deleted with the host's account: their RSVPs may be deleted
-- already.
create function app.before_event_erased() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.sync_event_title_on_reels(old, null);
  if old.status = 'published' and old.deleted_at is null and old.author_id = auth.uid() then
    perform app.notify_of_cancellation(old, null);
  end if;
  return old;
end $$;
create trigger before_delete before delete on events for each row execute function app.before_event_erased();

-- An RSVP changes

create trigger t05_after_rsvp_change after insert or update or delete on event_rsvps
for each row execute function app.after_rsvp_change();
create trigger t06_notify_of_team_absence after update of status on event_rsvps for each row
when (app.is_client() and old.status in ('going', 'maybe') and new.status not in ('going', 'maybe'))
execute function app.notify_of_team_absence('user_id');

-- The team of a repeating event is copied to the next night without RSVPs, so don't treat a missing RSVP as leaving.
create trigger t06_notify_of_team_absence_insert after insert on event_rsvps for each row
when (app.is_client() and new.status not in ('going', 'maybe')) execute function app.notify_of_team_absence('user_id');
create trigger t06_notify_of_team_absence_delete after delete on event_rsvps for each row
  when (app.is_client() and old.status in ('going', 'maybe'))
execute function app.notify_of_team_absence('user_id');
create trigger clear_team_absence after update of status on event_rsvps for each row
when (old.status not in ('going', 'maybe') and new.status in ('going', 'maybe')) execute function app.withdraw_team_absence();
create trigger request_lift_confirmation after update of status on event_rsvps for each row
when (app.is_client() and old.status in ('going', 'maybe') and new.status not in ('going', 'maybe'))
execute function app.request_lift_confirmation();
create trigger request_lift_confirmation_insert after insert on event_rsvps for each row
when (app.is_client() and new.status not in ('going', 'maybe')) execute function app.request_lift_confirmation();
create trigger request_lift_confirmation_delete after delete on event_rsvps for each row
when (app.is_client() and old.status in ('going', 'maybe')) execute function app.request_lift_confirmation();

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
