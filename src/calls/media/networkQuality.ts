/**
 * Turns a connection's running packet counts into a rating by comparing two samples. At each tick
 * the watcher reads the statistics, rates what was added since the sample before, keeps the new
 * counts and passes the rating on. The first sample is compared with zero.
 */
export type NetworkQuality = 'good' | 'fair' | 'poor';

const SAMPLE_EVERY = 2000;

interface PacketCounts {
  lost: number;
  received: number;
}

/** `roundTrip` in seconds, the counts since the connection began. */
export function rateNetwork(
  roundTrip: number,
  before: PacketCounts,
  now: PacketCounts,
): NetworkQuality {
  // A count that fell between two samples is taken as no change, so the loss cannot turn negative.
  const lost = Math.max(0, now.lost - before.lost);
  const received = Math.max(0, now.received - before.received);
  // Nothing lost and nothing received would be 0 / 0, and NaN passes no comparison below.
  const loss = lost === 0 ? 0 : lost / (lost + received);
  if (roundTrip > 0.5 || loss > 0.08) return 'poor';
  return roundTrip > 0.25 || loss > 0.03 ? 'fair' : 'good';
}

function readStatistics(report: RTCStatsReport): PacketCounts & { roundTrip: number } {
  const read = { roundTrip: 0, lost: 0, received: 0 };
  report.forEach((entry: RTCStats & Record<string, unknown>) => {
    if (entry.type === 'candidate-pair' && entry.nominated === true) {
      if (typeof entry.currentRoundTripTime === 'number') {
        read.roundTrip = entry.currentRoundTripTime;
      }
    } else if (entry.type === 'inbound-rtp' && entry.isRemote !== true) {
      read.lost += Number(entry.packetsLost ?? 0);
      read.received += Number(entry.packetsReceived ?? 0);
    }
  });
  return read;
}

/** Rates the connection every two seconds while it stands, until the returned function is called. */
export function watchNetwork(
  connection: RTCPeerConnection,
  tell: (quality: NetworkQuality) => void,
): () => void {
  let before: PacketCounts = { lost: 0, received: 0 };
  let isOver = false;
  const sample = async () => {
    // `before` stays as it is meanwhile, so the next sample covers the gap as well.
    if (connection.connectionState !== 'connected') return;
    const { roundTrip, ...now } = readStatistics(await connection.getStats());
    // The statistics may arrive after the watcher was ended, when nothing may be told any more.
    if (isOver) return;
    const quality = rateNetwork(roundTrip, before, now);
    before = now;
    tell(quality);
  };
  const timer = setInterval(() => void sample().catch(() => undefined), SAMPLE_EVERY);
  return () => {
    isOver = true;
    clearInterval(timer);
  };
}
