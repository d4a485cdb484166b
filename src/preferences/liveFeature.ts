/*
 * Importing this module is enough to register five kinds of settings with `syncSettings`; it
 * exports nothing and works by its side effects alone.
 */
import { followPrivacy } from './privacy';
import { keepAccountSettings } from './sync/accountSettings';
import { keepAppearance } from './sync/appearanceSettings';
import { keepHiddenMessages } from './sync/hiddenMessages';
import { keepNotificationSettings } from './sync/notificationSettings';
import { syncSettings } from './sync/syncSettings';

syncSettings(keepNotificationSettings);
syncSettings(keepAppearance);
syncSettings(keepAccountSettings);
syncSettings(keepHiddenMessages);
syncSettings(followPrivacy);
