/*
 * Puts the AI area together and answers whether the caller may use it. Both flags of the status
 * come from the same access decision, so they cannot differ.
 */
import { type Api, answer, requireUserId } from '../../http.ts';
import { hasAiAccess } from '../../rows/aiAccess.ts';
import { addAccountPolicyRoutes } from './accountPolicy.ts';
import { addAdvisorRoutes } from './advisor.ts';
import { addStoredCategoryRoutes } from './storedCategories.ts';
import { addWritingAidRoutes } from './writingAids.ts';

export function addAiArea(api: Api): void {
  api.get('/api/ai/status', (call) => {
    const granted = hasAiAccess(call.get('world'), requireUserId(call));
    return answer(call, { proGranted: granted, legacyRemoteGranted: granted });
  });
  addAccountPolicyRoutes(api);
  addWritingAidRoutes(api);
  addStoredCategoryRoutes(api);
  addAdvisorRoutes(api);
}
