import type { Page } from '@playwright/test';

interface Connected {
  connections: RTCPeerConnection[];
}

/** Before a page opens: keeps what it is connected with, so that a test can tell sound from silence. */
export async function keepConnections(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const connections: RTCPeerConnection[] = [];
    Object.assign(window, { connections });
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        connections.push(this);
      }
    };
  });
}

/** How much sound has come from each of the others so far. What cannot be decrypted has no energy. */
export function heardSoFar(page: Page): Promise<Record<string, number>> {
  return page.evaluate(async () => {
    const { connections } = window as unknown as Connected;
    const found: Record<string, number> = {};
    for (const connection of connections) {
      for (const report of (await connection.getStats()).values()) {
        if (report.type !== 'inbound-rtp' || report.kind !== 'audio') continue;
        found[report.id] = report.totalAudioEnergy ?? 0;
      }
    }
    return found;
  });
}
