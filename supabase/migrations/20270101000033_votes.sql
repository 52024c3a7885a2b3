-- What a crowd votes on at an event, read as numbers: who chose what stays with the database.
set search_path = public, extensions;

-- How many chose each option on the programme.
create function app.poll_totals(p_poll public.event_polls) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_object_agg(option, coalesce(jsonb_array_length(p_poll.votes -> option), 0))
  from jsonb_array_elements_text(p_poll.options) option
$$;

-- What is asked at an event, the newest first. Each poll stands on the programme (`totals`, and the caller's own `choice`) and on
-- the polls tab (`vote_counts`, and the caller's own `picks`); the title of its slot is null for the event as a whole.
create function event_poll_results(p_event_id uuid)
returns table (
  id uuid, question text, options jsonb, slot_title text, totals jsonb, choice text, vote_counts integer[], picks jsonb,
  allow_multi_choice boolean, ends_at timestamptz
)
language sql stable security definer set search_path = '' as $$
  select p.id, p.question, p.options,
    case when jsonb_typeof(p.schedule_slot) = 'object' then coalesce(p.schedule_slot ->> 'title', '') end,
    app.poll_totals(p), own.choice, p.vote_counts, coalesce(v.option_ids, '[]'), p.allow_multi_choice, p.ends_at
  from public.event_polls p
  left join public.my_poll_choices(p_event_id) own on own.poll_id = p.id
  left join public.event_poll_votes v on v.poll_id = p.id and v.user_id = auth.uid()
  where p.event_id = p_event_id and (not p.withheld or auth.uid() in (p.author_id, p.created_by))
  order by p.created_at desc, p.id
  limit 200
$$;
revoke execute on function event_poll_results, app.poll_totals from public, anon, authenticated;
grant execute on function event_poll_results to anon, authenticated, service_role;

-- A vote changes numbers alone, so that a full house hears of it without asking.
create function app.changed_polls(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, case when p.id is not null then
    jsonb_build_object('totals', app.poll_totals(p), 'vote_counts', p.vote_counts) end)
  from unnest(p_ids) changed (id) left join public.event_polls p on p.id = changed.id and not p.withheld
$$;
revoke execute on function app.changed_polls from public;
insert into app.news_kinds (topic, kind, news) values ('event', 'polls', 'app.changed_polls($2)');
