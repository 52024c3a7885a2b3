-- Jobs of the hosted platform. The local server has its own timers (server/jobs.ts).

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

do $do$
begin
  if not exists (select from pg_available_extensions where name = 'pg_cron') then
    return; -- the local server
  end if;
  create extension if not exists pg_cron;
  create extension if not exists pg_net;
  perform cron.schedule(name, often, command) from (values
    ('news', '1 seconds', 'select tell_news()'),
    ('rest', '1 seconds', 'select catch_up()'),
    ('jobs', '* * * * *', 'select run_jobs()'),
    ('send-push', '5 seconds', 'select app.call_function(''send-push'') where app.has_due_pushes()'),
    -- These two take a while and delay pushes meanwhile, so they don't run at a full hour, when events begin.
    ('clear-stories', '20 * * * *', 'select app.call_function(''clear-stories'')'),
    ('delete-account', '40 3 * * *', 'select app.call_function(''delete-account'')'),
    ('log', '10 * * * *', 'delete from cron.job_run_details where end_time < now() - interval ''1 hour''')
  ) job (name, often, command);
  -- Requests with the token of an ended sign-in are refused at once, not only when the token expires.
  alter role authenticator set pgrst.db_pre_request = 'app.refuse_signed_out';
end $do$;
notify pgrst, 'reload config';
