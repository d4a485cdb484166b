/*
 * Brings the routes of the training area together, so that the server needs a single call to add
 * them all to its `api`.
 */
import type { Api } from '../../http.ts';
import { addDistillingRoutes } from './distilling.ts';
import { addHostedTrainingRoutes } from './hostedTraining.ts';
import { addLocalTrainingRoutes } from './localTraining.ts';
import { addRecordRoutes } from './records.ts';
import { addServiceRoutes } from './services.ts';

export function addTrainingArea(api: Api): void {
  addServiceRoutes(api);
  addDistillingRoutes(api);
  addRecordRoutes(api);
  addLocalTrainingRoutes(api);
  addHostedTrainingRoutes(api);
}
