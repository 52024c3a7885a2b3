-- Functions that the hosted platform's scheduler calls (supabase/schedule.sql). The local server has its own timers (server/jobs.ts).

-- Returns whether claim_pushes would return anything: calls without a push would use up the free plan's monthly function calls.
create function app.has_due_pushes() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from app.push_deliveries o where o.since < now() - interval '2 minutes')
    or exists (
      select from public.notifications n join app.notification_types t on t.type = n.type
      where n.pushed_at is null and n.created_at > now() - interval '1 hour'
        and (not n.is_silent or t.is_event_status)
        and not (n.type = 'message' and n.read and n.body = '')
        and exists (select from public.profiles p where p.id = n.recipient_id and p.push_token is not null)
        and (n.actor_id is null or t.is_about_job or not exists (
          select from public.user_blocks b where b.blocker_id = n.recipient_id and b.blocked_id = n.actor_id)))
$$;

-- Calls an edge function. `supabase db push` stores both settings in the vault (supabase/config.toml).
create function app.call_function(p_name text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform net.http_post(
    (select decrypted_secret from vault.decrypted_secrets where name = 'project_url') || '/functions/v1/' || p_name,
    headers := jsonb_build_object('x-jobs-secret',
      (select decrypted_secret from vault.decrypted_secrets where name = 'jobs_secret')),
    timeout_milliseconds := 120000);
end $$;

revoke execute on function app.has_due_pushes, app.call_function from public;
