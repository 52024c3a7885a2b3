/**
 * Holds the texts that invite the user to go out and turns them into the flat list GO_OUT_NUDGES.
 * When the module loads, the tuples of the table are flattened in table order, numbered from 1,
 * given a route where they name none, and scanned for the placeholders they need. chooseNudge in
 * goOutNudges.ts then rules out ids, pickNudge weights the rest by category, and fillNudge puts
 * the values into the body. The ids come from position alone, so the order of the table is part of
 * what devices have stored.
 */
export type NudgeCategory = 'host' | 'network' | 'discover' | 'go_out' | 'crew' | 'identity' | 'special';
/**
 * chooseNudge hands out every route except 'beacon': it excludes such a nudge and draws again, ten
 * times at most.
 */
type NudgeRoute = 'host' | 'explore' | 'event' | 'map' | 'beacon';

/**
 * The entries are shared templates. fillNudge returns a copy with a new body, but the fallback in
 * pickNudge hands out the entry itself, so callers must not change what they receive.
 */
export interface Nudge {
  /**
   * Host texts have the ids 1 to 20, network 21 to 35, discover 36 to 55, go_out 56 to 75, crew 76
   * to 85, identity 86 to 95 and special 96 to 100.
   */
  id: number;
  /**
   * Sets how many times pickNudge enters the text in the draw, so the weight counts per text and
   * not per group: 15 network texts at weight 2 make up to 30 entries, 5 special ones at weight 4
   * up to 20.
   */
  cat: NudgeCategory;
  /**
   * A null, undefined or empty value for a placeholder drops the whole text. A 0 would pass as a
   * value, but chooseNudge sends null for a count below 2, so "{count} on the list" never
   * announces a single event.
   */
  body: string;
  /**
   * Only the body is scanned and filled, so a placeholder in this text would reach the user with
   * its braces.
   */
  cta: string;
  route: NudgeRoute;
  /** Names of the required placeholders. */
  needs: string[];
}

/**
 * Without a third element the route is 'host' in the host category and 'explore' in the others. A
 * crew text that should lead to hosting therefore has to name 'host' itself, and the texts with
 * {event} name 'event'.
 */
type Line = [body: string, cta: string, route?: NudgeRoute];

/**
 * New texts can only go at the end of the last category. A 21st host text would take id 21 and
 * push the first network text to 22, so ids saved on devices would block the wrong texts. Removing
 * or moving a line shifts ids in the same way. Some texts must stay free of placeholders, because
 * pickNudge falls back on those when nothing else fits.
 */
const NUDGES_BY_CATEGORY: Record<NudgeCategory, Line[]> = {
  host: [
    ['Your playlist deserves a bigger room than your kitchen.', 'Host an event'],
    ["A braai, a speaker, ten people. That's already a Yolv.", 'Create event'],
    ["{count} on the list. There's room for one more: yours.", 'Host an event'],
    ["You pick the night. I'll bring ice and opinions.", 'Host now'],
    ["Everyone's waiting for someone to plan. Be someone.", 'Create event'],
    ['You know {city}. Show people the good side of it.', 'Create event'],
    ['Remember that idea you had at 2am? It was good. Do it.', 'Create'],
    ['Small is fine. The best nights start with six people.', 'Host an event'],
    ["Got a yard, a roof or a garage? Then you've got a venue.", 'Host'],
    ["You'd throw the kind of night I'd leave my house for.", 'Host an event'],
    ['Name a date. People will find their own way to yes.', 'Create event'],
    ['{city} needs more hosts like you.', 'Create event'],
    ['Somebody has to start the group chat. Start the night.', 'Create'],
    ['Chairs optional, music not. Shall we make a plan?', 'Host now'],
    ['If nothing on the list is you, put you on the list.', 'Create event'],
    ["A film on a wall and some blankets. I'd be there.", 'Host an event'],
    ["Five-a-side, loser buys chips. Put it up, I'll come.", 'Create event'],
    ["Your aunt's recipe, one long table, a few strangers.", 'Host'],
    ['Do the thing you keep saying someone should do.', 'Host now'],
    ["Post it today and it's real. That's how it works.", 'Create event'],
  ],
  network: [
    ['Come say hi to people you only know by their username.', 'Find events'],
    ['Your next good friend is going out too. Go find them.', 'Find events'],
    ["One hello in the queue. That's the whole plan.", 'Explore'],
    ["You do the small talk, I'll rescue you in ten minutes.", "See what's on"],
    ['Go where they play your song. Talk to whoever sings.', 'Find a Yolv'],
    ['New in town? So is half the dance floor.', 'Explore'],
    ['Bored in a queue is how most friendships start.', 'See events'],
    ["Ask someone what they're eating. Works at every market.", 'Find events'],
    ["You've talked to your phone all day. Try a person.", "See what's on"],
    ['Somebody out there laughs at the same bad jokes.', 'Find a Yolv'],
    ['{count} on the list, and new faces at every one.', 'Explore'],
    ["Learn three new names this week. I'll test you.", 'Explore'],
    ['Go alone, come back with a group photo. It happens.', 'Find events'],
    ['The people who run things started by showing up.', 'See events'],
    ['Wave at a stranger. Worst case, they wave back.', 'Explore now'],
  ],
  discover: [
    ['{event}, right here in {city}. Shall we have a look?', 'View', 'event'],
    ['{count} on the list. One of them has your name on it.', 'Explore'],
    ['Somewhere in {country} a dance floor is waiting for you.', 'See it'],
    ["Something's turning up {minutes} min from you.", 'Find it'],
    ["I've got {city} open on my phone. Pick something.", 'Explore'],
    ['Trending now in {country}: {event}.', 'View event', 'event'],
    ['I counted: {count} on the list. Which one are we doing?', 'See all'],
    ['Pick the one with the strangest name. Trust me.', "See what's on"],
    ["{event}. I'm keen if you're keen.", 'RSVP', 'event'],
    ["When last did you hear a band you'd never heard of?", 'Explore'],
    ['Open the map. Closest dot wins.', 'Open map', 'map'],
    ['{count} on the list. Bet one is around the corner.', 'See where'],
    ['Rising fast in {city}: {event}.', 'View', 'event'],
    ["{country} doesn't do quiet weekends. Why should we?", 'Explore'],
    ["There's something on {distance} away. Walk or ride?", 'See it'],
    ['{city} has plans. Come see if you like any of them.', 'Explore'],
    ['Say yes to {event} now, find an outfit later.', 'RSVP now', 'event'],
    ["Try one thing you can't pronounce. Food or music.", 'Find it'],
    ['Have you seen {event} yet? Tell me what you think.', 'View', 'event'],
    ["Same spot as last time, or somewhere we've never been?", 'See all'],
  ],
  go_out: [
    ["Shoes on. We'll work out the rest on the way.", 'Find events'],
    ["The series will still be there tomorrow. Tonight won't.", "See what's on"],
    ['One song. If you hate it, we go for chips.', 'Find a Yolv'],
    ['You said next time. This is next time.', 'Explore now'],
    ["Wear the good jacket. It hasn't been out in a while.", "See what's on"],
    ['Home by eleven, promise. Okay, home by twelve.', 'Find events'],
    ["Your bed isn't going anywhere. Are you?", 'See events'],
    ["I don't need a reason. I need you and a lift.", 'Find a Yolv'],
    ['Fresh air, loud music, something on a stick. Coming?', "See what's on"],
    ["No good story ever started with 'I stayed in'.", 'Explore'],
    ["Ten minutes to get ready. I'm timing you.", 'Explore now'],
    ["Let's go somewhere we can hear from two streets away.", 'Find events'],
    ["Eat first, dance after. I've thought this through.", "See what's on"],
    ['Leave the laundry. It has waited this long.', 'Explore'],
    ['A little dancing fixes most kinds of day.', 'Find a Yolv'],
    ['You look like someone who could be talked into it.', 'See events'],
    ["{count} on the list, and your couch isn't one of them.", 'See events'],
    ['Go hear something live. Your headphones will forgive you.', 'Find events'],
    ['If we leave now we get the good parking.', 'Explore now'],
    ["Come out for an hour. I know you, it'll be four.", "See what's on"],
  ],
  crew: [
    ['Wake the group chat up. Send them something to do.', 'Find events'],
    ["Who's driving? Sort that and the rest is easy.", "See what's on"],
    ["Nobody in the crew is planning? Then it's your turn.", 'Host', 'host'],
    ["Your crew hasn't been in one photo for too long.", 'Find a Yolv'],
    ['Pick a place before they start voting on it.', 'Explore'],
    ["Bring the friend who always says they're tired.", 'See events'],
    ["Three yeses and it's a plan. You're the first.", 'Find events'],
    ["Get the whole crew out, even the one who's always late.", "See what's on"],
    ["You find it, they'll follow. They always do.", 'Explore now'],
    ["Take along someone who hasn't been out in months.", 'Find a Yolv'],
  ],
  identity: [
    ['Out already? Light your beacon so we can find you.', 'Go live', 'beacon'],
    ['Be the first one dancing. Somebody has to.', 'Find a Yolv'],
    ["You've got a walk that needs a proper entrance.", "See what's on"],
    ["Be someone's 'guess who I ran into last night'.", 'Find events'],
    ["Dress like you'll be in the background of a video.", 'See events'],
    ["You'd be a good reason for people to go out. Host it.", 'Host', 'host'],
    ['Every place has its regulars. Find yours.', 'Explore'],
    ['Touch Down somewhere new and make it your spot.', 'Explore now'],
    ['Sing along, even if you only know the chorus.', 'Find events'],
    ["You're better in person. I've seen your typing.", "See what's on"],
  ],
  special: [
    ["{city}, on a night like this? Let's go and see it.", 'Explore'],
    ['Whatever the week was, it owes you one good night.', "See what's on"],
    ['New job, new place, new haircut. All reasons for a party.', 'Host', 'host'],
    ['Make it a night people name. You choose the name.', 'Create event', 'host'],
    ['One good night now beats five maybes later.', 'Find a Yolv'],
  ],
};

/** Suggestions to go out, in the tone of a friend. Devices store the ids, so never change them. */
export const GO_OUT_NUDGES: Nudge[] = Object.entries(NUDGES_BY_CATEGORY)
  .flatMap(([cat, texts]) => texts.map((text) => ({ cat: cat as NudgeCategory, line: text })))
  .map(({ cat, line: [body, cta, route = cat === 'host' ? 'host' : 'explore'] }, index) => ({
    id: index + 1,
    cat,
    body,
    cta,
    route,
    needs: [...body.matchAll(/\{(\w+)\}/g)].map(([, name]) => name),
  }));
