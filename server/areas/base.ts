/*
 * Gives out CSRF tokens and answers a plain health check.
 */
import { type Api, answer, issueCsrfToken } from '../http.ts';

export function addBaseArea(api: Api): void {
  api.get('/api/csrf', (call) => answer(call, { csrfToken: issueCsrfToken(call) }));
  api.get('/api/health', (call) => answer(call, { ok: true }));
}
