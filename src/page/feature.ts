/*
 * Switches native push off before signing out, loading its code at that moment.
 */
import { beforeSignOut } from '@/session/accounts';

beforeSignOut(async () => {
  const { disableNativePush } = await import('./android/nativePush');
  await disableNativePush();
});
