/*
 * Registers the routes of the encryption area by handing one `Api` object to nine route modules in
 * turn. Nothing is returned, so the effect lies in what they register on `api`; a further module
 * needs its own call here.
 */
import type { Api } from '../../http.ts';
import { addBackupRoutes } from './backups.ts';
import { addCapabilityRoutes } from './capabilities.ts';
import { addDeviceRoutes } from './devices.ts';
import { addDialogSecurityRoutes } from './dialogSecurity.ts';
import { addDirectoryRoutes } from './directory.ts';
import { addGroupStateRoutes } from './groupState.ts';
import { addIdentityRoutes } from './identity.ts';
import { addPrekeyRoutes } from './prekeys.ts';
import { addSenderKeyRoutes } from './senderKeys.ts';

export function addEncryptionArea(api: Api): void {
  addIdentityRoutes(api);
  addBackupRoutes(api);
  addDeviceRoutes(api);
  addCapabilityRoutes(api);
  addPrekeyRoutes(api);
  addDirectoryRoutes(api);
  addDialogSecurityRoutes(api);
  addGroupStateRoutes(api);
  addSenderKeyRoutes(api);
}
