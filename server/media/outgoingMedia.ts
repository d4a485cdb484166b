import type { RTCPeerConnection } from 'werift';
import { Outlet } from './outlet.ts';
import { closePeerConnection, openPeerConnection, withoutAddresses } from './peerConnection.ts';
import type { PublishedTrack } from './publishedTrack.ts';
import { Section } from './section.ts';

interface Offer {
  id: number;
  sdp: string;
  /** Which track comes in which section. */
  midToTrackId: Record<string, string>;
}

interface OutgoingEvents {
  offer: (offer: Offer) => void;
  failed: (error: unknown) => void;
}

/** The connection by which somebody gets the media of the others. */
export class OutgoingMedia {
  private readonly connection: RTCPeerConnection;
  private readonly sections: Section[] = [];
  /** By the track that they carry. */
  private readonly outlets = new Map<string, Outlet>();
  private lastId = 0;
  /** The offer that waits for its answer, and what it tells of. */
  private pending: { offer: Offer; outlets: Outlet[] } | null = null;
  private isOffering = false;
  private isOutdated = false;

  constructor(
    localAddress: string,
    private readonly events: OutgoingEvents,
  ) {
    this.connection = openPeerConnection(localAddress);
    // The browser waits for this connection, also in a room where nobody else is.
    this.connection.createDataChannel('_reliable', { ordered: true });
  }

  /** `streamId` tells the listener whose track it is. */
  carry(track: PublishedTrack, streamId: string): void {
    // The sections of ended tracks serve again: there would be ever more of them.
    const taken = new Set(Array.from(this.outlets.values(), ({ section }) => section));
    const free = this.sections.find(
      (section) =>
        !taken.has(section) &&
        section.transceiver.kind === track.kind &&
        section.transceiver.currentDirection !== null,
    );
    const section = free ?? this.addSection(track.kind);
    section.transceiver.sender.streamIds = [streamId];
    const outlet = new Outlet(track, section);
    this.outlets.set(track.info.sid, outlet);
    track.outlets.add(outlet);
    this.offer();
  }

  drop(track: PublishedTrack): void {
    const outlet = this.outlets.get(track.info.sid);
    if (outlet === undefined) return;
    track.outlets.delete(outlet);
    this.outlets.delete(track.info.sid);
  }

  outletOf(trackSid: string): Outlet | undefined {
    return this.outlets.get(trackSid);
  }

  offer(): void {
    this.isOutdated = true;
    if (!this.isOffering) this.makeOffer().catch(this.events.failed);
  }

  /** After a lost line nobody knows whether the offer or its answer arrived. */
  repeatOffer(): void {
    if (this.pending !== null) this.events.offer(this.pending.offer);
  }

  async takeAnswer(id: number, sdp: string): Promise<void> {
    if (this.pending === null || this.pending.offer.id !== id) return;
    const { outlets } = this.pending;
    this.pending = null;
    await this.connection.setRemoteDescription({ type: 'answer', sdp: withoutAddresses(sdp) });
    for (const outlet of outlets) outlet.open();
    this.isOffering = false;
    if (this.isOutdated) await this.makeOffer();
  }

  close(): void {
    for (const outlet of this.outlets.values()) outlet.track.outlets.delete(outlet);
    closePeerConnection(this.connection);
  }

  private addSection(kind: 'audio' | 'video'): Section {
    const section = new Section(this.connection.addTransceiver(kind, { direction: 'sendonly' }));
    this.sections.push(section);
    return section;
  }

  private async makeOffer(): Promise<void> {
    this.isOffering = true;
    this.isOutdated = false;
    const { connection } = this;
    await connection.setLocalDescription(await connection.createOffer());
    const outlets = [...this.outlets.values()];
    this.lastId += 1;
    const offer: Offer = {
      id: this.lastId,
      sdp: connection.localDescription?.sdp ?? '',
      midToTrackId: Object.fromEntries(
        outlets.map(({ section, track }) => [section.transceiver.mid, track.info.sid]),
      ),
    };
    this.pending = { offer, outlets };
    this.events.offer(offer);
  }
}
