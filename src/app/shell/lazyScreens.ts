/*
 * Declares the screens whose code is fetched on demand, each as one shared object. Each loader
 * picks the named component out of its module, since a dynamic import resolves to the whole
 * module. The boot and FetchAhead call preload on some of these objects before the screen is asked
 * for.
 */
import { LazyScreen } from '@/ui/controls/ScreenOnDemand';

export const loginPage = new LazyScreen(
  async () => (await import('@/account/sign-in/LoginPage')).LoginPage,
  'start',
);

export const registerPage = new LazyScreen(
  async () => (await import('@/account/registration/RegisterPage')).RegisterPage,
  'start',
);

export const directConnectPage = new LazyScreen(
  async () => (await import('./DirectConnectPage')).DirectConnectPage,
);

export const authedShell = new LazyScreen(
  async () => (await import('./AuthedShell')).AuthedShell,
  'start',
);

export const chatLayout = new LazyScreen(
  async () => (await import('@/chat-list/ChatLayout')).ChatLayout,
  'start',
);

export const recoveryKeyModal = new LazyScreen(
  async () => (await import('@/account/recovery/RecoveryKeyModal')).RecoveryKeyModal,
  'screens',
  false,
);

/**
 * The boot fetches this only when a dialog id above 0 is open; FetchAhead brings it for whoever is
 * signed in.
 */
export const conversationScreen = new LazyScreen(
  async () => (await import('@/conversation/screen/ChatView')).ChatView,
  'start',
);

/**
 * Leads to the wrapper and not to SettingsPage itself, which would lack its loader for the staff
 * sections.
 */
export const settingsPage = new LazyScreen(
  async () => (await import('./SettingsScreen')).SettingsScreen,
);

export const boardsView = new LazyScreen(
  async () => (await import('@/boards/BoardsView')).BoardsView,
);

export const botWorkspaceRedirect = new LazyScreen(
  async () => (await import('@/bots/home/BotWorkspaceRedirect')).BotWorkspaceRedirect,
);

export const botScreen = new LazyScreen(
  async () => (await import('@/bots/talk/BotChatView')).BotChatView,
);

export const petScreen = new LazyScreen(
  async () => (await import('@/pet/room/ZubiPetView')).ZubiPetView,
);

export const exploreScreen = new LazyScreen(
  async () => (await import('@/explore/ExploreFeedView')).ExploreFeedView,
);
