import {
  useAudioLevelIndication as audioLevel,
  useREMB as bandwidthEstimates,
  usePLI as keyFrameRequests,
  useSdesRTPStreamId as layer,
  useOPUS as opus,
  RTCDtlsTransport,
  RTCPeerConnection,
  useRepairedRtpStreamId as repeatedLayer,
  useNACK as repeats,
  useSdesMid as section,
  useAbsSendTime as sendTime,
  useVP8 as vp8,
} from 'werift';
import { stunPort } from './stun.ts';

let stunServer = '';

/** Comes before the first connection. The certificate of all of them takes half a second. */
export async function prepareConnections(): Promise<void> {
  const [port] = await Promise.all([stunPort(), RTCDtlsTransport.SetupCertificate()]);
  stunServer = `stun:127.0.0.1:${port}`;
}

/** Where a page reaches this machine: by the address that it already uses, or by those of the network. */
function moreAddresses(localAddress: string): string[] {
  const address = localAddress.replace(/^::ffff:/, '').replace(/^::1$/, '127.0.0.1');
  // Those of the network are offered anyway.
  return address.startsWith('127.') ? [address] : [];
}

/** One of the two connections of somebody in a room; `localAddress` is the end of their signal line here. */
export function openPeerConnection(localAddress: string): RTCPeerConnection {
  return new RTCPeerConnection({
    codecs: {
      audio: [opus()],
      // Without feedback on the whole transport: by that of werift, senders fall to 150 kbit/s.
      video: [vp8({ rtcpFeedback: [repeats(), keyFrameRequests(), bandwidthEstimates()] })],
    },
    headerExtensions: {
      audio: [section(), audioLevel()],
      video: [section(), layer(), repeatedLayer(), sendTime()],
    },
    // Where none is named, werift asks one of a company, and waits for its answer.
    iceServers: [{ urls: stunServer }],
    iceUseIpv6: false,
    iceAdditionalHostAddresses: moreAddresses(localAddress),
    bundlePolicy: 'max-bundle',
  });
}

/** Of the steps by which two ends agree on their keys. */
const LAST_STEP = 7;

export function closePeerConnection(connection: RTCPeerConnection): void {
  for (const { dtls } of connection.dtlsTransports) {
    // werift would repeat an unfinished step for half a minute, and keep a server from stopping.
    if (dtls !== undefined) dtls.dtls.flight = LAST_STEP;
  }
  connection.close().catch(() => undefined);
}

/** Browsers are found by the packets that they send. werift would look up the names that hide their addresses. */
export function withoutAddresses(sdp: string): string {
  return sdp.replace(/^a=candidate:.*\r\n/gm, '');
}
