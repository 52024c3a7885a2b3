-- Everything that happens after an event was changed, suspended, cancelled or deleted, in this order. Each step is a function in its
-- feature's file; it gets the old and the new row.
set search_path = public, extensions;

create function app.after_event_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_deleted constant boolean := old.deleted_at is null and new.deleted_at is not null;
  is_off constant boolean := old.status = 'published' and old.deleted_at is null and (new.status <> 'published' or is_deleted);
  is_suspended_or_restored constant boolean := old.auto_hidden <> new.auto_hidden;
  has_moved constant boolean := (old.event_date, old.event_time) is distinct from (new.event_date, new.event_time);
begin
  if old.category is distinct from new.category then
    perform app.follow_category(old, new);
  end if;
  if is_deleted or (old.media, old.media_urls, old.cover_url, old.cover_image, old.image_url)
      is distinct from (new.media, new.media_urls, new.cover_url, new.cover_image, new.image_url) then
    perform app.drop_event_files(old, new);
  end if;
  if (old.capacity, old.max_attendees, old.is_sold_out, old.rsvp_tiers, old.welcomes_newcomers)
      is distinct from (new.capacity, new.max_attendees, new.is_sold_out, new.rsvp_tiers, new.welcomes_newcomers) then
    perform app.follow_more_places(old, new);
  end if;
  if old.event_date is distinct from new.event_date then
    perform app.follow_put_off(old, new);
  elsif (old.end_date, old.end_time) is distinct from (new.end_date, new.end_time) and new.here_count > 0 then
    perform app.stay_longer(old, new);
  end if;
  if is_suspended_or_restored then
    perform app.keep_held_words(old, new);
  end if;
  if is_deleted or is_suspended_or_restored or old.title is distinct from new.title then
    perform app.name_on_reels(old, new);
  end if;
  if is_deleted then
    perform app.follow_removal(old, new);
    perform app.part_with_page(old, new);
  end if;
  if has_moved or (old.status = 'cancelled') <> (new.status = 'cancelled') then
    perform app.put_off_matches(old, new);
  end if;
  if is_deleted or (old.status = 'cancelled') <> (new.status = 'cancelled') then
    perform app.recount_clubs(old, new);
  end if;

  -- Notifications and broadcasts
  if is_off then
    perform app.tell_called_off(old, new);
  elsif old.status = 'published' and new.status = 'published' and new.deleted_at is null then
    perform app.tell_changed(old, new); -- checks which columns changed
  end if;
  if is_deleted or is_suspended_or_restored or has_moved or (old.status, old.next_event_id) is distinct from (new.status, new.next_event_id) then
    perform app.correct_next_night(old, new);
  end if;
  if is_suspended_or_restored and not new.auto_hidden then
    perform app.tell_restored(old, new);
  end if;
  return null;
end $$;
create trigger follow_changes after update on events for each row when (not new.only_counted) execute function app.after_event_change();

-- Rows are deleted by their host, or with the host's account. Then guests aren't notified here: their RSVPs may be deleted already.
create function app.before_event_erased() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.name_on_reels(old, null);
  if old.status = 'published' and old.deleted_at is null and old.author_id = auth.uid() then
    perform app.tell_called_off(old, null);
  end if;
  return old;
end $$;
create trigger before_erased before delete on events for each row execute function app.before_event_erased();
revoke execute on function app.after_event_change, app.before_event_erased from public;
