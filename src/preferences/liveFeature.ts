import { followPrivacy } from './privacy';
import { keepAccountSettings } from './sync/accountSettings';
import { keepAppearance } from './sync/appearanceSettings';
import { keepNotificationSettings } from './sync/notificationSettings';
import { syncSettings } from './sync/syncSettings';

syncSettings(keepNotificationSettings);
syncSettings(keepAppearance);
syncSettings(keepAccountSettings);
syncSettings(followPrivacy);
