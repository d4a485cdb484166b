import type { Fault } from './faults.ts';
import { type Api, answer, readBody, setSessionCookie } from './http.ts';
import { openSession } from './sessions.ts';

/** Lets a test break the server on purpose, move its clock and act as one of its accounts. */
export function addControlRoutes(api: Api): void {
  api.post('/api/_control', async (call) => {
    const world = call.get('world');
    const body = await readBody(call);
    if (body.clear === true) world.faults.clear();
    if (body.fault !== undefined) world.faults.add(body.fault as Fault);
    if (Array.isArray(body.strip)) world.faults.strip(body.strip as string[]);
    if (body.dropSockets === true) world.hub.disconnect();
    if (typeof body.moveClock === 'number') world.clockOffset += body.moveClock;
    if (typeof body.actAs === 'number') setSessionCookie(call, openSession(world, body.actAs));
    return answer(call, { now: world.now() });
  });
}
