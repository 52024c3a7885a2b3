-- How the teams of a contest stand.
set search_path = public, extensions;

-- What each team was given for each criterion, in percent and added up, and by how many. Who gave it is nobody's business, and a
-- long evening has more judgements than one answer holds.
create function team_scores(p_event_id uuid) returns table (team_id uuid, category text, judged integer, percent numeric)
language sql stable security definer set search_path = '' as $$
  select s.participant_id, s.category, count(*)::integer, sum(s.score * 100 / coalesce(nullif(s.max_score, 0), 10))
  from public.event_judge_scores s
  where s.event_id = p_event_id and s.participant_id is not null and (select app.speaks(p_event_id))
  group by s.participant_id, s.category
  order by min(s.created_at), s.category
$$;
revoke execute on function team_scores from public, anon, authenticated;
grant execute on function team_scores to anon, authenticated, service_role;

create trigger tell after insert or update or delete on event_teams for each row execute function app.tell_change('scores');
create trigger tell after insert or delete on event_judge_scores for each row execute function app.tell_change('scores');
