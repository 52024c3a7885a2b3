import type { DoorTable } from '../shell/doors';

/** Which sheet or screen stands behind each door: one line each, loaded when it is first opened. */
export const doors: DoorTable = {
  signIn: () => import('../shell/session/SignInSheet'),
  newPassword: () => import('../shell/session/PasswordResetSheet'),
  event: () => import('../event/EventScreen'),
  rsvp: () => import('../event/rsvp/RsvpSheet'),
  // With what draws the codes: at the door there may be no signal to fetch it.
  myTickets: async () =>
    (await Promise.all([import('../event/tickets/MyTicketsSheet'), import('../ui/QrCode')]))[0],
  gallery: () => import('../event/there/GallerySheet'),
  postEvent: () => import('../create/PostEventModal'),
  editEvent: () => import('../create/edit/EditEventModal'),
  eventMap: () => import('../discover/map/EventMapView'),
  scout: () => import('../discover/rovor/ScoutScreen'),
  roulette: () => import('../discover/roulette/VibeRouletteModal'),
  profile: () => import('../people/person/RarozProfileModal'),
  followList: () => import('../people/person/FollowListModal'),
  blockedPeople: () => import('../people/person/BlockedPeopleSheet'),
  directory: () => import('../people/directory/DiscoverPeopleScreen'),
  whoWasThere: () => import('../people/wasThere/WhoWasThereModal'),
  crossedPaths: () => import('../people/crossed/CrossedPathsModal'),
  pathMap: () => import('../people/pathMap/PathMapScreen'),
  stories: () => import('../feed/stories/StoryViewer'),
  conversation: () => import('../messages/conversation/DirectMessageModal'),
  report: () => import('../feed/sheets/ReportModal'),
  categories: () => import('../create/CategoryPickerSheet'),
  settings: () => import('../profile/settings/SettingsScreen'),
  safety: () => import('../profile/safety/SafetyHubModal'),
  emergency: () => import('../profile/safety/EmergencySheet'),
  findMe: () => import('../profile/settings/findMe/FindMePage'),
  editProfile: () => import('../profile/edit/EditProfile'),
  cutPicture: () => import('../profile/edit/CutPicture'),
  keepAccount: () => import('../profile/safety/KeepAccountSheet'),
  tutorialSteps: () => import('../progress/TutorialOverlay'),
};
