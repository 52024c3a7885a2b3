/*
 * Checks who can see, join, edit, leave and inherit a crew, and how often people can be invited to
 * crews and clubs. People act through their own `client`, whose permissions are what the tests
 * measure, while `backend.insert` and `backend.sql` arrange or inspect rows directly. Small
 * helpers inside a test close over one group's id and reduce a response to a count, a message or
 * an error code. The expectations of a test form one sequence on the same rows, so moving a step
 * changes what later ones see. Time limits are tested by moving stored timestamps back instead of
 * waiting.
 */
import type { Person } from '../../server/testing';
import { block } from './helpers';
import { ada, backend, follow, setUpPeople, updateProfile } from './peopleSetup';

setUpPeople();

test('a crew can be joined by invitation only', async () => {
  const [owner, friend, outsider] = await Promise.all(
    ['owner', 'friend', 'outsider'].map((name) => backend.person(`crew.${name}`)),
  );
  // The name is sent with spaces around it and expected back without them, so `create_crew` has to
  // trim it. No icon is passed either, which makes 'account-group' the default.
  const crew = (await owner.client.rpc('create_crew', { p_name: ' Amapiano ' })).data as any;
  expect(crew).toMatchObject({ name: 'Amapiano', owner_id: owner.id, icon: 'account-group' });
  // There is one row per crew and invitee. Inviting someone again therefore reopens the existing
  // row instead of failing on a duplicate key.
  const invite = (from: Person, to: Person) =>
    from.client
      .from('crew_invites')
      .upsert(
        { crew_id: crew.id, inviter_id: from.id, invitee_id: to.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      );
  // The lookup uses the friend's invitation whoever `who` is, so `accept(outsider)` tries to use
  // an invitation addressed to somebody else. It goes through `backend.sql` because the id is
  // needed even if `who` can't read the row.
  const accept = async (who: Person) => {
    const [open] = await backend.sql('select id from crew_invites where crew_id = $1 and invitee_id = $2', [
      crew.id,
      friend.id,
    ]);
    return who.client.rpc('accept_crew_invite', { p_invite_id: open.id });
  };
  // Counts the crews that a person can see, not those they belong to: an open invitation is enough
  // to get 1.
  const crews = async (who: Person) => (await who.client.from('crews').select('id')).data?.length;

  // 42501 is PostgreSQL's code for insufficient privilege. Someone outside the crew can neither
  // invite themselves nor, as the next step shows, insert their own membership.
  expect((await invite(outsider, outsider)).error?.code).toBe('42501');
  expect(
    (await outsider.client.from('crew_members').insert({ crew_id: crew.id, user_id: outsider.id })).error,
  ).not.toBeNull();
  expect((await invite(owner, friend)).error).toBeNull();
  expect([await crews(friend), await crews(outsider)]).toEqual([1, 0]);

  // While declining, the friend also tries to replace the inviter. The update succeeds, but the
  // returned row still names the owner, so that column is ignored rather than refused.
  const declined = await friend.client
    .from('crew_invites')
    .update({ status: 'declined', inviter_id: friend.id })
    .eq('crew_id', crew.id)
    .select('inviter_id');
  expect(declined.data).toEqual([{ inviter_id: owner.id }]);
  // A declined invitation can't be accepted later; the owner has to invite again first, which sets
  // the same row back to pending.
  expect((await accept(friend)).error?.code).toBe('42501');
  expect((await invite(owner, friend)).error).toBeNull();
  expect(
    (await friend.client.from('crew_invites').update({ status: 'accepted' }).eq('crew_id', crew.id)).error,
  ).not.toBeNull();
  // The outsider has to try before the friend accepts. Afterwards, a refusal could also be due to
  // the invitation having been used.
  expect((await accept(outsider)).error?.code).toBe('42501');
  expect((await accept(friend)).data).toBe(true);
  expect((await invite(owner, friend)).error?.message).toContain('already in the crew');

  // Ordinary members can invite too. The outsider sees the crew through this invitation until its
  // inviter blocks them, which takes the count from 1 to 0.
  expect((await invite(friend, outsider)).error).toBeNull();
  expect(await crews(outsider)).toBe(1);
  await friend.client.from('user_blocks').insert({ blocker_id: friend.id, blocked_id: outsider.id });
  expect(await crews(outsider)).toBe(0);

  // Returns the number of deleted memberships. A delete that isn't permitted matches no rows and
  // gives 0 instead of an error, which is what happens when a member removes the owner or the
  // owner tries to leave.
  const leave = async (who: Person, whom: Person) =>
    (
      await who.client
        .from('crew_members')
        .delete()
        .eq('crew_id', crew.id)
        .eq('user_id', whom.id)
        .select('id')
    ).data?.length;
  expect(await leave(friend, owner)).toBe(0);
  expect(await leave(owner, owner)).toBe(0);
  // Removing a member also cancels their invitations, so that they can't return through a friend.
  const lateInvitee = await backend.person('crew.late');
  expect((await invite(friend, lateInvitee)).error).toBeNull();
  // Array elements are evaluated from left to right, so the removal happens between the two
  // counts: 1 visible crew, 1 deleted membership, 0 visible crews.
  expect([await crews(lateInvitee), await leave(owner, friend), await crews(lateInvitee)]).toEqual([1, 1, 0]);
});

test.each([
  ['crews', 'crew_invites', 'crew_id'],
  ['clubs', 'club_invitations', 'club_id'],
])('a stranger can invite a user to three %s, whatever their result', async (groups, invitations, key) => {
  const [pest, guest] = await Promise.all(
    ['caller', 'called'].map((name) => backend.person(`${groups}.${name}`)),
  );
  // Each attempt founds a new group, so a limit that counted per group would never be reached
  // here. The result is 'asked' or the error message.
  const tryInvitation = async () => {
    const group = await backend.insert(groups, { name: 'I know where you live', owner_id: pest.id });
    // `create_crew` isn't used here, so the owner's membership is added by hand. A club's owner
    // can invite without such a row.
    if (groups === 'crews')
      await backend.insert('crew_members', { crew_id: group, user_id: pest.id, role: 'owner' });
    const invitation = { [key]: group, inviter_id: pest.id, invitee_id: guest.id };
    return (await pest.client.from(invitations as any).insert(invitation)).error?.message ?? 'asked';
  };
  expect([await tryInvitation(), await tryInvitation(), await tryInvitation()]).toEqual([
    'asked',
    'asked',
    'asked',
  ]);
  // Three unanswered invitations are the limit. Neither declining them all nor deleting the groups
  // gives the inviter a new attempt, so the count can't depend on rows that disappear with a
  // group.
  await guest.client
    .from(invitations as any)
    .update({ status: 'declined' })
    .eq('invitee_id', guest.id);
  expect(await tryInvitation()).toContain('wait for them');
  await backend.sql(`delete from ${groups} where owner_id = $1`, [pest.id]);
  expect(await tryInvitation()).toContain('wait for them');
  // Once the guest follows the inviter, the inviter is no longer a stranger and the same attempt
  // succeeds.
  await guest.client.from('follows').insert({ follower_id: guest.id, following_id: pest.id });
  expect(await tryInvitation()).toBe('asked');
});

test.each([
  ['crew', 'crews', 'crew_invites', 'crew_id'],
  ['club', 'clubs', 'club_invitations', 'club_id'],
] as const)(
  'a refused invitation to a %s can be repeated twice, even after renaming',
  async (kind, groups, invitations, key) => {
    const [pest, guest] = await Promise.all(
      ['asker', 'asked'].map((name) => backend.person(`${kind}.${name}`)),
    );
    const group = await backend.insert(groups, { name: 'Friends', owner_id: pest.id });
    if (kind === 'crew')
      await backend.insert('crew_members', { crew_id: group, user_id: pest.id, role: 'owner' });
    const invitation = { [key]: group, inviter_id: pest.id, invitee_id: guest.id, status: 'pending' };
    // Plays one full round: invite, notify, decline as the guest, then rename the group. A refused
    // invitation returns its message before the other steps. For crews the upsert reuses the
    // declined row, while for clubs each round inserts a new one.
    const tryInvitation = async () => {
      const table = pest.client.from(invitations as any);
      const insertion =
        kind === 'crew'
          ? table.upsert(invitation, { onConflict: 'crew_id,invitee_id' })
          : table.insert(invitation);
      const { data, error } = await insertion.select('id').single();
      if (error) return error.message;
      const p_type = kind === 'crew' ? 'crew_invite' : 'follow';
      await pest.client.rpc('send_notification', { p_type, p_subject_id: data.id });
      await guest.client
        .from(invitations as any)
        .update({ status: 'declined' })
        .eq('id', data.id);
      await pest.client.from(groups).update({ name: 'I know where you live' }).eq('id', group);
      return 'asked';
    };
    expect([await tryInvitation(), await tryInvitation(), await tryInvitation()]).toEqual([
      'asked',
      'asked',
      'asked',
    ]);
    expect(await tryInvitation()).toContain('wait for them');
    // Moves the start of the inviter's quotas two days back and runs the jobs, so a limit that
    // merely expired with time would be lifted by now. The fourth attempt must still be refused.
    await backend.sql(`update app.quotas set since = since - interval '2 days' where user_key = $1`, [
      pest.id,
    ]);
    await backend.runJobs();
    expect(await tryInvitation()).toContain('wait for them');
  },
);

test('counts repeated crew invitations only once', async () => {
  const [founder, member, guest] = await backend.people('hourly.founder', 'hourly.member', 'hourly.guest');
  const crew_id = await backend.insert('crews', { name: 'Friends', owner_id: founder.id });
  for (const { id } of [founder, member])
    await backend.insert('crew_members', {
      crew_id,
      user_id: id,
      role: id === founder.id ? 'owner' : 'member',
    });
  // Makes all invitations look `minutes` older, invites the guest as `who`, and returns how many
  // requests that person's quota has counted so far, or 'refused'.
  const tryInvitation = async (who: Person, minutes: number) => {
    // The replica role keeps ordinary triggers from firing on the changed `created_at`. `set
    // local` lasts until the end of the transaction, hence the explicit `begin` and `commit`.
    await backend.sql(`
      begin;
      set local session_replication_role = replica;
      update crew_invites set created_at = created_at - interval '${minutes} minutes';
      commit`);
    const { error } = await who.client
      .from('crew_invites')
      .upsert(
        { crew_id, inviter_id: who.id, invitee_id: guest.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      );
    const [asked] = await backend.sql(
      `select amount::int from app.quotas where user_key = $1 and resource like 'asks %'`,
      [who.id],
    );
    return error ? 'refused' : asked.amount;
  };
  // The quota belongs to the inviter: the member starts at 1 although the founder has already
  // asked the same guest. Repeating the invitation a minute later leaves the member's count at 1.
  expect([
    await tryInvitation(founder, 0),
    await tryInvitation(member, 2000),
    await tryInvitation(member, 1),
  ]).toEqual([1, 1, 1]);
  const hourly = [];
  // The calls have to run one after another, since each ages the rows for the next. The invitation
  // is 51, 101, 50, 100 and 50 minutes old at the successive calls, because a counted repeat
  // restarts its age. With an hour as the threshold, this gives 1, 2, 2, 3, 3.
  for (const minutes of Array(5).fill(50)) hourly.push(await tryInvitation(member, minutes));
  expect(hourly).toEqual([1, 2, 2, 3, 3]);
  // The invitation is now 100 minutes old, so this repeat would be the fourth to count, and it is
  // refused.
  expect(await tryInvitation(member, 50)).toBe('refused');
});

test("a crew's owner can remove blocked members, and others can't invite them back", async () => {
  const [owner, friend, pest, banned] = await Promise.all(
    ['keeper', 'good_friend', 'pest', 'banned'].map((name) => backend.person(`crew.${name}`)),
  );
  const crew_id = (await owner.client.rpc('create_crew', { p_name: 'Quiet' })).data!.id;
  for (const { id } of [friend, pest]) await backend.insert('crew_members', { crew_id, user_id: id });
  const members = async (who: Person) =>
    (await who.client.from('crew_members').select('user_id').eq('crew_id', crew_id)).data?.length;
  // Returns the row's id even when the invitation isn't delivered; the steps below need it to try
  // accepting and notifying.
  const invite = (whom: Person) =>
    friend.client
      .from('crew_invites')
      .upsert(
        { crew_id, inviter_id: friend.id, invitee_id: whom.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      )
      .select('id')
      .single();
  const crews = async (who: Person) => (await who.client.from('crews').select('id')).data?.length;

  expect((await invite(banned)).error).toBeNull();
  expect(await crews(banned)).toBe(1);
  await block(owner, banned);
  await block(owner, pest);
  await block(friend, pest);
  // The owner still sees all three members, including the blocked one, because they must be able
  // to remove them. The friend no longer sees the pest, and the pest sees just their own row.
  expect([await members(owner), await members(friend), await members(pest)]).toEqual([3, 2, 1]);

  // The invitation seems to succeed, but the user whom the owner has blocked doesn't receive it.
  for (const again of [1, 2]) {
    const { data, error } = await invite(banned);
    // `again` is compared with itself so that a failure shows the round. Both rounds must look
    // alike to the inviter: no error, and nothing that hints at the owner's block.
    expect([again, error, await crews(banned)]).toEqual([again, null, 0]);
    const accepted = await banned.client.rpc('accept_crew_invite', { p_invite_id: data!.id });
    expect(accepted.error?.code).toBe('42501');
    const p_subject_id = data!.id;
    const notifyResults = await friend.client.rpc('send_notification', {
      p_type: 'crew_invite',
      p_subject_id,
    });
    expect(notifyResults.data).toBe(0);
  }

  // Without `throwOnError`, a failed delete would be returned as a value and go unnoticed here.
  await owner.client.from('crew_members').delete().match({ crew_id, user_id: pest.id }).throwOnError();
  expect([await members(owner), await crews(pest)]).toEqual([2, 0]);
});

test("only members see a crew's members, and ownership can't be taken", async () => {
  const [owner, friend, hidden, outsider] = await backend.people('lebo', 'mpho', 'kagiso', 'eve');
  const crewId = '5d0f6c1e-3f0a-4a55-9f7e-6f1d1a7b2c3d';
  // Passes a fixed id, which makes creation repeatable: the same owner gets the existing crew
  // back, while another user gets 23505, the code for a unique violation.
  const make = (who: Person, more = {}) =>
    who.client.rpc('create_crew', { p_name: 'Squad', p_id: crewId, ...more });
  // 23514 is a check violation: a colour has to pass a constraint in the database. The crew isn't
  // created, so the id is still free for the next step.
  expect((await make(owner, { p_color: 'url(https://example.com)' })).error?.code).toBe('23514');
  // Two simultaneous requests with one id stand for a retry. Their own results aren't checked; the
  // call after them shows that the crew exists once and is usable.
  await Promise.all([make(owner), make(owner)]);
  expect((await make(owner)).data).toMatchObject({ id: crewId, name: 'Squad' });
  expect((await make(outsider)).error?.code).toBe('23505');
  for (const who of [friend, hidden])
    await backend.insert('crew_members', { crew_id: crewId, user_id: who.id });
  // Editing the crew doesn't send its new texts to users who have blocked its owner.
  const texts = { name: 'I see you', description: 'Answer me', icon: 'I know your street' };
  await owner.client.from('crews').update(texts).eq('id', crewId);
  // For an existing id, `create_crew` returns the stored row and ignores `p_name`. The old values
  // therefore prove that the update above changed nothing.
  expect((await make(owner, { p_name: 'I see you' })).data).toMatchObject({
    name: 'Squad',
    description: null,
    icon: 'account-group',
  });

  const members = async (who: Person) =>
    (await who.client.from('crew_members').select('user_id').eq('crew_id', crewId)).data
      ?.map(({ user_id }) => user_id)
      .sort();
  const everybody = [owner.id, friend.id, hidden.id].sort();
  // A signed-in outsider gets an empty list, whereas a guest is refused with 42501. The ids are
  // sorted on both sides because the query sets no order.
  expect([await members(owner), await members(outsider)]).toEqual([everybody, []]);
  expect((await backend.guest().from('crew_members').select('id')).error?.code).toBe('42501');

  const roles = () =>
    backend.sql('select user_id from crew_members where crew_id = $1 and role = $2', [crewId, 'owner']);
  const takeoverResponse = await friend.client
    .from('crew_members')
    .update({ role: 'owner' })
    .eq('user_id', friend.id);
  expect(takeoverResponse.error?.code).toBe('42501');
  // A change that isn't permitted can match no rows without reporting an error, so these two
  // results aren't checked. The role read through SQL afterwards shows the outcome.
  await friend.client.from('crews').update({ owner_id: friend.id }).eq('id', crewId);
  await friend.client.from('crews').delete().eq('id', crewId);
  expect(await roles()).toEqual([{ user_id: owner.id }]);

  const candidates = async (who: Person, p_name?: string) =>
    (await who.client.rpc('crew_candidates', { p_crew_id: crewId, p_name })).data?.map(
      ({ id }: { id: string }) => id,
    );
  for (const whom of [friend, outsider, ada]) await follow(owner, whom);
  // Gives the outsider someone to suggest. Their empty candidate list then comes from not being a
  // member, not from following nobody.
  await follow(outsider, ada);
  expect([await candidates(owner), await candidates(outsider)]).toEqual([[ada.id, outsider.id], []]);
  // The name filter ignores case and accepts a part of the name: 'EV' finds 'eve'.
  expect([await candidates(owner, 'EV'), await candidates(outsider, 'ada')]).toEqual([[outsider.id], []]);

  const invitation = { crew_id: crewId, inviter_id: owner.id, invitee_id: hidden.id, status: 'accepted' };
  await backend.insert('crew_invites', invitation);
  const asked = async ({ client }: Person) => (await client.from('crew_invites').select('id')).data?.length;
  expect([await asked(friend), await asked(hidden), await asked(owner)]).toEqual([1, 1, 1]);

  await updateProfile(hidden, { identity_mode: 'ghost' });
  await updateProfile(outsider, { identity_mode: 'ghost' });
  // Once the invited user is a ghost, other members lose sight of the invitation, but the invitee
  // and the inviter keep it.
  expect([await asked(friend), await asked(hidden), await asked(owner)]).toEqual([0, 1, 1]);
  // The ghost disappears from the owner's list but still sees everybody. The outsider, also a
  // ghost now, drops out of the candidates even though the owner follows them.
  expect(await members(owner)).toEqual(everybody.filter((id) => id !== hidden.id));
  expect(await members(hidden)).toEqual(everybody);
  expect(await candidates(owner)).toEqual([ada.id]);
  // Sharing a crew or a club doesn't give access to a hidden profile.
  const club_id = await backend.insert('clubs', { name: 'Rovers', owner_id: ada.id });
  for (const { id: user_id } of [friend, hidden])
    await backend.insert('club_memberships', { club_id, user_id });
  const canSeeProfile = async ({ client }: Person, { id } = hidden) =>
    (await client.from('profiles').select('id').eq('id', id)).data?.length;
  // The friend shares both the crew and the club with the hidden user, the owner just the crew,
  // and both get 0. Ada, who owns the club, gets 1.
  expect([await canSeeProfile(friend), await canSeeProfile(owner), await canSeeProfile(ada)]).toEqual([
    0, 0, 1,
  ]);
  // An invitation doesn't reveal undiscoverable members before the user has joined.
  const newcomer = await backend.person('crew.asked_in');
  await backend.insert('crew_invites', { crew_id: crewId, inviter_id: owner.id, invitee_id: newcomer.id });
  await updateProfile(friend, { is_discoverable: false });
  expect([await canSeeProfile(newcomer, friend), await canSeeProfile(owner, friend)]).toEqual([0, 1]);
  await block(outsider, owner);
  // Here the invitee has blocked the inviter, and the insert fails with a message. An invitation
  // by a third member, as in the previous test, merely seems to succeed.
  const refused = await owner.client
    .from('crew_invites')
    .insert({ crew_id: crewId, inviter_id: owner.id, invitee_id: outsider.id, status: 'pending' });
  expect(refused.error?.message).toContain('not possible with this person');
});

test.each([
  ['was invited by another member', 'pending'],
  ['has declined another invitation', 'declined'],
  ['is in the crew', 'accepted'],
])("an invitation doesn't reveal whether a hidden user %s", async (_, status) => {
  const [owner, friend, hidden] = await Promise.all(
    ['first', 'second', 'hidden'].map((name) => backend.person(`${status}.${name}`)),
  );
  const isIn = status === 'accepted';
  const crew_id = (await owner.client.rpc('create_crew', { p_name: 'Night owls' })).data!.id;
  for (const { id } of isIn ? [friend, hidden] : [friend])
    await backend.insert('crew_members', { crew_id, user_id: id });
  // This earlier invitation by the owner is the sole difference between the three runs, apart from
  // the membership in the 'accepted' one. Whatever the friend sees below must be the same in each
  // run.
  await backend.insert('crew_invites', { crew_id, inviter_id: owner.id, invitee_id: hidden.id, status });
  await updateProfile(hidden, { identity_mode: 'ghost' });

  const notifyResults: number[] = [];
  for (const who of [friend, friend, owner]) {
    const { data, error } = await who.client
      .from('crew_invites')
      .upsert(
        { crew_id, inviter_id: who.id, invitee_id: hidden.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      )
      .select('id, status')
      .single();
    expect([error, data?.status]).toEqual([null, 'pending']);
    const sendNotification = () =>
      who.client.rpc('send_notification', { p_type: 'crew_invite', p_subject_id: data!.id });
    notifyResults.push((await sendNotification()).data, (await sendNotification()).data);
  }
  // Each inviter's first notification reports one recipient and repeats report 0: the friend's two
  // rounds give 1, 0, 0, 0 and the owner's round gives 1, 0. A hidden member gets no notice at
  // all, yet the sender still reads 1.
  expect(notifyResults).toEqual([1, 0, 0, 0, 1, 0]);
  const notices = await backend.sql('select id from notifications where recipient_id = $1', [hidden.id]);
  expect(notices.length > 0).toBe(!isIn);
  // The waiting time after repeated invitations is the same for members and non-members.
  const again: unknown[] = [];
  for (let hour = 0; hour < 3; hour++) {
    await backend.sql(`update crew_invites set created_at = created_at - interval '2 hours'`);
    // Supabase queries are sent when awaited, so this one runs in the next statement, after the
    // invitations have been aged by two hours.
    const asked = owner.client.from('crew_invites').update({ status: 'pending' }).eq('crew_id', crew_id);
    again.push((await asked).error?.message);
  }
  expect(again).toEqual([undefined, undefined, 'permission denied: wait for them to accept']);
  // Invitations that a user received while being a member aren't restored after leaving.
  await hidden.client.from('crew_members').delete().match({ crew_id, user_id: hidden.id });
  // A former member had only invitations from their time in the crew, so they see nothing. In the
  // other runs the delete matches no row and the open invitation still shows the crew.
  expect((await hidden.client.from('crews').select('id')).data?.length).toBe(isIn ? 0 : 1);
});

test("a founder's crew passes to the longest member, or is deleted if empty", async () => {
  const [founder, hidden, second, third] = await backend.people(
    'crew_founder',
    'crew_hidden',
    'crew_second',
    'crew_third',
  );
  await updateProfile(hidden, { identity_mode: 'ghost' });
  const createCrew = async (p_name: string) => (await founder.client.rpc('create_crew', { p_name })).data!.id;
  const [crew_id, empty] = [await createCrew('Sunday braai'), await createCrew('Just me')];
  // Inserting one by one makes `joined_at` follow the order hidden, second, third. In parallel,
  // the longest member would be left to chance.
  for (const { id: user_id } of [hidden, second, third])
    await backend.insert('crew_members', { crew_id, user_id });
  await backend.sql('select erase_account($1)', [founder.id]);
  const ownerQuery = 'select owner_id from crews where id = any ($1)';
  // The ids are nested because `any ($1)` takes a whole array as one parameter. One row comes
  // back: the crew without other members is gone.
  expect(await backend.sql(ownerQuery, [[crew_id, empty]])).toEqual([{ owner_id: second.id }]);
  const members = 'select user_id, role from crew_members where crew_id = $1 order by joined_at';
  // The hidden user joined first but is passed over, so ownership goes to the longest member who
  // isn't a ghost.
  expect(await backend.sql(members, [crew_id])).toEqual([
    { user_id: hidden.id, role: 'member' },
    { user_id: second.id, role: 'owner' },
    { user_id: third.id, role: 'member' },
  ]);
});
