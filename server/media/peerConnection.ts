import {
  useAudioLevelIndication as audioLevel,
  useREMB as bandwidthEstimates,
  usePLI as keyFrameRequests,
  useSdesRTPStreamId as layer,
  useOPUS as opus,
  RTCPeerConnection,
  useRepairedRtpStreamId as repeatedLayer,
  useNACK as repeats,
  useSdesMid as section,
  useAbsSendTime as sendTime,
  useVP8 as vp8,
} from 'werift';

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
    iceServers: [],
    iceUseIpv6: false,
    iceAdditionalHostAddresses: moreAddresses(localAddress),
    bundlePolicy: 'max-bundle',
  });
}

/** Browsers are found by the packets that they send. werift would look up the names that hide their addresses. */
export function withoutAddresses(sdp: string): string {
  return sdp.replace(/^a=candidate:.*\r\n/gm, '');
}
