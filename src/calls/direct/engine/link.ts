import type { DirectConnectStatus } from '@/calls/direct/directConnectStore';
import { encodeDirectConnectCode, type LinkDescription, type MeshInvite } from './codes';
import { DirectConnectError } from './directConnectError';
import type { LinkFrame, MeshFrame } from './frames';
import { verificationCodeOf } from './verificationCode';

const GATHERING_MS = 15_000;
const MAX_BUFFERED = 2_000_000;

/** The codes are carried by hand, so they hold every address from the start: none is sent later. */
async function waitForIceGathering(peer: RTCPeerConnection): Promise<void> {
  const settled = new AbortController();
  try {
    await new Promise<void>((resolve, reject) => {
      const look = () => peer.iceGatheringState === 'complete' && resolve();
      peer.addEventListener('icegatheringstatechange', look, { signal: settled.signal });
      const timer = setTimeout(
        () => reject(new DirectConnectError('GATHERING_TIMED_OUT')),
        GATHERING_MS,
      );
      settled.signal.addEventListener('abort', () => clearTimeout(timer));
      look();
    });
  } finally {
    settled.abort();
  }
}

/** Fails for an offer that no link can be made from. */
export async function checkOffer(offer: LinkDescription): Promise<void> {
  const peer = new RTCPeerConnection();
  try {
    if (!/^m=application /m.test(offer.sdp)) throw new DirectConnectError('INVALID_CODE');
    await peer.setRemoteDescription(offer);
  } catch (cause) {
    throw new DirectConnectError('INVALID_CODE', { cause });
  } finally {
    peer.close();
  }
}

/** The connection to one other device. */
export class DirectLink {
  // No servers: both devices have to reach each other by their own addresses.
  readonly peer = new RTCPeerConnection({
    iceServers: [],
    iceCandidatePoolSize: 0,
    bundlePolicy: 'max-bundle',
  });
  channel: RTCDataChannel | null = null;
  status: DirectConnectStatus = 'connecting';
  verificationCode: string | null = null;
  /** Of the last sign of life that answered one of ours. */
  lastPong = 0;
  private readonly end = new AbortController();
  private timeout: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly id: string,
    /** The other device, in a mesh. */
    public remoteNode: string | null,
  ) {}

  /** Aborted when the link is closed from here. */
  get ended(): AbortSignal {
    return this.end.signal;
  }

  /** The channel of a connection that has failed stays open for good, and carries nothing. */
  get isOpen(): boolean {
    return this.channel?.readyState === 'open' && this.peer.connectionState !== 'failed';
  }

  /** Whether the frame is on its way. */
  send(frame: LinkFrame | MeshFrame): boolean {
    const { channel } = this;
    if (channel === null || !this.isOpen || channel.bufferedAmount > MAX_BUFFERED) return false;
    try {
      channel.send(JSON.stringify(frame));
      return true;
    } catch {
      return false;
    }
  }

  /** Browsers leave some promises of a closed connection open for ever. */
  private unlessClosed<Result>(work: Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      const cancel = () => reject(new DirectConnectError('CANCELLED'));
      if (this.ended.aborted) cancel();
      this.ended.addEventListener('abort', cancel, { once: true });
      work.then(resolve, reject);
    });
  }

  /** Makes the code that opens this link, or answers the `offer` that does. */
  async makeCode(offer: LinkDescription | null, invite?: MeshInvite): Promise<string> {
    const describe = async () => {
      if (offer !== null) await this.peer.setRemoteDescription(offer);
      // An answer where there is an offer.
      await this.peer.setLocalDescription();
      await waitForIceGathering(this.peer);
    };
    await this.unlessClosed(describe());
    const description = this.peer.localDescription;
    if (!/^a=candidate:/m.test(description?.sdp ?? '')) throw new DirectConnectError('NO_ADDRESS');
    return encodeDirectConnectCode(description ?? {}, invite);
  }

  applyAnswer(answer: LinkDescription): Promise<void> {
    return this.unlessClosed(this.peer.setRemoteDescription(answer));
  }

  async readVerificationCode(): Promise<void> {
    const { localDescription, remoteDescription } = this.peer;
    this.verificationCode = await verificationCodeOf(
      localDescription?.sdp ?? '',
      remoteDescription?.sdp ?? '',
    );
  }

  startTimeout(milliseconds: number, run: () => void): void {
    this.stopTimeout();
    this.timeout = setTimeout(run, milliseconds);
  }

  stopTimeout(): void {
    clearTimeout(this.timeout);
  }

  close(): void {
    this.end.abort();
    this.stopTimeout();
    this.channel?.close();
    this.peer.close();
  }
}
