/*
 * Wraps screens in loaders that import their module when called and resolve to the named component
 * in it, not to the module itself.
 */
import { LazyScreen } from './ScreenOnDemand';

export const loginPage = new LazyScreen(
  async () => (await import('@/account/screens/LoginPage')).LoginPage,
);

export const registerPage = new LazyScreen(
  async () => (await import('@/account/screens/RegisterPage')).RegisterPage,
);

export const authedShell = new LazyScreen(
  async () => (await import('@/messaging/frame/AuthedShell')).AuthedShell,
);

export const recoveryKeyModal = new LazyScreen(
  async () => (await import('@/account/screens/RecoveryKeyModal')).RecoveryKeyModal,
);
