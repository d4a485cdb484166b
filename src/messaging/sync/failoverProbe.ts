import { failoverAddress } from '@/contract/appRoutes';
import { failoverOrigin, primaryHost } from '@/lib/buildSettings';
import { isBusy } from '@/page/busy';

const PATIENCE = 4000;

interface ServerHosts {
  primaryHost: string;
  failoverOrigin: string;
}

/** Asks a server for nothing but a sign of life. */
function askForHealth(origin: string, mode: RequestMode, signal: AbortSignal): Promise<Response> {
  return fetch(`${origin}/api/health`, {
    cache: 'no-store',
    credentials: 'omit',
    mode,
    signal: AbortSignal.any([signal, AbortSignal.timeout(PATIENCE)]),
  });
}

async function isPrimaryDown(failover: string, signal: AbortSignal): Promise<boolean> {
  try {
    return (await askForHealth('', 'same-origin', signal)).status >= 500;
  } catch {
    // It may be this device that reaches nobody. The other origin shows no more than that it answers.
    return askForHealth(failover, 'no-cors', signal).then(
      () => true,
      () => false,
    );
  }
}

/** Where people go on while their server is down; null as long as it is not, or when there is no other one. */
export async function findFailover(
  signal: AbortSignal,
  page: URL = new URL(location.href),
  hosts: ServerHosts = { primaryHost, failoverOrigin },
): Promise<string | null> {
  const { failoverOrigin } = hosts;
  if (failoverOrigin === '' || page.hostname !== hosts.primaryHost || !navigator.onLine) {
    return null;
  }
  const isDown = await isPrimaryDown(failoverOrigin, signal);
  // A call goes on without the server, and a recovery key has to be written down first.
  return isDown && !signal.aborted && !isBusy() ? failoverAddress(failoverOrigin, page) : null;
}
