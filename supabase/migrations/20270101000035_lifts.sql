-- Who asks for a seat, and what the open pages of an event hear of its lifts.
set search_path = public, extensions;

-- Who asks for a seat in the caller's own lift: first those who wait. A rider in hiding is named once accepted, and the alias
-- until then holds for this lift alone. Across a block those are left out who are named, as in event_lifts.
create function lift_requests(p_carpool_id uuid)
returns table (id uuid, status text, created_at timestamptz, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select r.id, r.status, r.created_at, app.lift_card(r.rider_id, app.place('lift', r.carpool_id), r.identity_mode, r.status = 'accepted')
  from public.event_carpool_requests r
  join public.event_carpools c on c.id = r.carpool_id
  join public.profiles p on p.id = r.rider_id
  where r.carpool_id = p_carpool_id and c.driver_id = auth.uid() and not r.withheld
    and (not app.is_blocked(r.rider_id, c.driver_id) or r.status <> 'accepted'
      and not app.goes_by_name(p.identity_mode, r.identity_mode, p.is_beacon_active, p.beacon_expires_at))
  order by r.status <> 'pending', r.created_at, r.id
  limit 500
$$;
revoke execute on function lift_requests from public, anon, authenticated;
grant execute on function lift_requests to authenticated, service_role;

-- Each page reads for itself: who drives, and whom one may ride with, differs from viewer to viewer.
create trigger tell after insert or update or delete on event_carpools for each row execute function app.tell_change('lifts');
create trigger tell after insert or update of status or delete on event_carpool_requests for each row
execute function app.tell_change('lifts');
create trigger tell after insert or update or delete on tam_lift_clubs for each row execute function app.tell_change('lifts');
insert into app.news_kinds (topic, kind, every) values ('event', 'lifts', '2 seconds');
