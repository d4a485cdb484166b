/*
 * Connects devices by codes that people carry over by hand, then sends messages and
 * acknowledgements through the data channels. One side makes an invite, the other turns it into a
 * reply, and the first applies that reply; the channel opens afterwards. Incoming text is parsed
 * into frames, which end in the store, in the deliveries or, in a mesh, at the other neighbours.
 * One interval pings the links, judges their silence and sends overdue messages again. Changes to
 * the links are published to the store as a whole, together with the overall status.
 */
import type { StoreApi } from 'zustand';
import {
  type DirectConnectMode,
  type DirectConnectState,
  type DirectConnectStatus,
  useDirectConnectStore,
} from '@/calls/direct/directConnectStore';
import { setBusy } from '@/page/busy';
import { keepLocalState } from '@/preferences/localState';
import {
  decodeDirectConnectCode,
  type LinkDescription,
  type MeshInvite,
  parseMeshInvite,
} from './codes';
import { Deliveries, type MessageFrame } from './deliveries';
import { DirectConnectError } from './directConnectError';
import {
  helloFrame,
  type LinkFrame,
  MAX_HOPS,
  MAX_TEXT,
  type MeshFrame,
  parseLinkFrame,
  parseMeshFrame,
} from './frames';
import { checkOffer, DirectLink } from './link';
import { fingerprintOf } from './verificationCode';

const MAX_LINKS = 16;
/**
 * Past this number the oldest id is forgotten, and a copy that arrives later still would count as
 * new.
 */
const MAX_SEEN = 4096;
/**
 * How long a link may take to open once the reply is applied. The replying side adds it to the
 * time for carrying: 600,000 and 45,000 make 645,000 milliseconds.
 */
const CONNECT_MS = 45_000;
/** A reply goes to the other device by hand, and opens the link whenever it gets there. */
const CARRY_MS = 600_000;
const KEEPALIVE_MS = 5000;
/**
 * The limit must be exceeded at a tick. With the last pong at second 0, the tick at second 20
 * still finds the link connected, and the one at second 25 calls it degraded.
 */
const SILENCE_MS = 20_000;

/**
 * Such links stay in the map until the next link is made, so that the store can show what became
 * of them.
 */
const isOver = ({ status }: DirectLink) => status === 'failed' || status === 'closed';

function readDescription(code: string, type: LinkDescription['type']): LinkDescription {
  const description = decodeDirectConnectCode(code, type);
  // People compare a code that depends on the certificates, so a description without one clear
  // fingerprint is refused before any connection is made from it.
  if (fingerprintOf(description.sdp) === null) throw new DirectConnectError('INVALID_CODE');
  return description;
}

/**
 * Links to devices nearby, without any server. A pair has one of them. In a mesh every device holds links to some
 * neighbours, and messages travel from one to the next.
 */
export class DirectConnect {
  /**
   * By link id. In a mesh both ends use the same id, taken from the invite; in a pair each end has
   * its own.
   */
  private readonly links = new Map<string, DirectLink>();
  private readonly deliveries: Deliveries;
  /** Messages that came by here, the oldest first. */
  private readonly seen = new Set<string>();
  private mode: DirectConnectMode = 'lan';
  /**
   * Empty, like the cluster, until a code is first made or accepted, and again after a reset.
   */
  private ownNode = '';
  private cluster = '';
  /** The one code that is being made. A reset forgets it. */
  private making: symbol | null = null;
  private keepalive: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly store: Pick<StoreApi<DirectConnectState>, 'getState'>) {
    this.deliveries = new Deliveries((id) => this.state.markFailed(id));
  }

  private get state(): DirectConnectState {
    return this.store.getState();
  }

  /** The code of a new link, for the other device. */
  async createInvite(mode: DirectConnectMode = 'lan'): Promise<string> {
    this.requireReady();
    // Must come first: the code names the cluster and the node that are settled here.
    this.prepareCluster(mode);
    return this.makeCode(crypto.randomUUID(), null, null);
  }

  /** The reply to an invite, for the device that made it. */
  async acceptInvite(code: string): Promise<string> {
    this.requireReady();
    const offer = readDescription(code, 'offer');
    const invite = parseMeshInvite(code);
    // The ids in an invite have at least one character, so a device without a node id never
    // matches here.
    if (invite !== null && invite.node === this.ownNode) throw new DirectConnectError('OWN_INVITE');
    // A pair begins by ending what was before. A broken code must not cost an invite that is on its way.
    await this.alone(() => checkOffer(offer));
    this.prepareCluster(invite ? 'mesh' : 'lan', invite?.room);
    // Keeps the link id of a mesh invite, by which the inviter finds its link when the reply
    // arrives. The code of a pair carries no id, so a new one will do.
    return this.makeCode(invite?.link ?? crypto.randomUUID(), invite?.node ?? null, offer);
  }

  async applyReply(code: string): Promise<void> {
    const answer = readDescription(code, 'answer');
    const reply = parseMeshInvite(code);
    const link = this.findInvited(reply);
    if (link === undefined) throw new DirectConnectError('UNEXPECTED_REPLY');
    // An applied answer ends this state, so the same mesh reply is recognised the second time.
    if (link.peer.signalingState !== 'have-local-offer') throw new DirectConnectError('USED_REPLY');
    await link.applyAnswer(answer);
    link.remoteNode = reply?.node ?? null;
    // The channel may have opened while the answer was being applied, and connecting would then be
    // a step back.
    link.status = link.isOpen ? 'connected' : 'connecting';
    if (!link.isOpen) this.startConnectTimeout(link, CONNECT_MS);
    this.publishLinkState();
    await this.computeLinkVerificationCode(link);
  }

  /** Whether it is on its way to anybody. */
  sendDirectConnectMessage(text: string): boolean {
    const trimmed = text.trim();
    if (trimmed === '' || trimmed.length > MAX_TEXT) return false;
    const words = { id: crypto.randomUUID(), text: trimmed, at: Date.now() };
    const frame: MessageFrame =
      this.mode === 'lan'
        ? { type: 'message', ...words }
        : {
            type: 'mesh-message',
            room: this.cluster,
            sender: this.ownNode,
            ...words,
            ttl: MAX_HOPS,
          };
    // Sends and filters in one go: only the links that took the frame are expected to acknowledge
    // it.
    const reached = [...this.links.values()].filter((link) => link.send(frame));
    if (reached.length === 0) return false;
    // Neighbours send it back on other ways.
    this.markFrameSeen(words.id);
    this.deliveries.add(
      frame,
      reached.map(({ id }) => id),
    );
    // Nothing is awaited since the sending, so no acknowledgement can be handled before the store
    // knows the message.
    this.state.sendLocal(words.id, words.text, words.at);
    return true;
  }

  dropUnopenedLinks(): void {
    // Ends invites and attempts that are under way. Open links and the cluster stay.
    for (const link of this.links.values()) if (!link.isOpen) this.closeLink(link);
    this.publishLinkState();
  }

  /**
   * Ends all links and forgets the cluster, but leaves the mode and the history: what was said can
   * still be read until the next cluster begins.
   */
  resetDirectConnect(): void {
    this.making = null;
    this.stopKeepalive();
    for (const link of this.links.values()) this.closeLink(link);
    // Own messages that nobody has acknowledged become failed in the store, instead of staying
    // pending for good.
    this.deliveries.clear();
    this.seen.clear();
    this.ownNode = '';
    this.cluster = '';
    this.state.setVerificationCode(null);
    this.state.setPeerLabel(null);
    this.publishLinkState();
  }

  private requireReady(): void {
    if (this.making !== null) throw new DirectConnectError('BUSY');
    if (!('RTCPeerConnection' in window) || !isSecureContext) {
      throw new DirectConnectError('UNSUPPORTED');
    }
  }

  /** Keeps other codes waiting meanwhile, and fails when a reset comes between. */
  private async alone(work: () => Promise<void>): Promise<void> {
    // A symbol is equal to itself alone, so this work can tell whether the lock is still its own
    // after waiting.
    const making = Symbol('work');
    this.making = making;
    try {
      await work();
      if (this.making !== making) throw new DirectConnectError('CANCELLED');
    } finally {
      // After a reset the lock may belong to newer work, which must keep it.
      if (this.making === making) this.making = null;
    }
  }

  /**
   * Decides whether existing links survive. A second invite in the same mesh keeps them. An invite
   * to another cluster replaces links that never opened, but is refused while one is open.
   */
  private prepareCluster(mode: DirectConnectMode, invitedTo?: string): void {
    // A pair always starts afresh.
    if (mode !== this.mode || mode === 'lan') this.resetDirectConnect();
    else if (invitedTo !== undefined && this.cluster !== '' && this.cluster !== invitedTo) {
      if ([...this.links.values()].some(({ isOpen }) => isOpen)) {
        throw new DirectConnectError('OTHER_CLUSTER');
      }
      this.resetDirectConnect();
    }
    // No cluster means that a new conversation begins, so the old one goes now and not when its
    // line broke.
    if (this.cluster === '') this.state.clearHistory();
    this.mode = mode;
    // Ids that exist are kept, so that all codes of one mesh name the same node and room.
    this.ownNode ||= crypto.randomUUID();
    this.cluster ||= invitedTo ?? crypto.randomUUID();
  }

  private async makeCode(
    id: string,
    remoteNode: string | null,
    offer: LinkDescription | null,
  ): Promise<string> {
    const making = Symbol(id);
    this.making = making;
    let link: DirectLink | null = null;
    try {
      link = this.createLink(id, remoteNode);
      // The inviter makes the channel before the offer, because the offer has to describe it. The
      // other side gets its channel through an event.
      if (offer === null) this.attachDataChannel(link, link.peer.createDataChannel('chat'));
      const invite = { room: this.cluster, node: this.ownNode, link: id };
      const code = await link.makeCode(offer, this.mode === 'mesh' ? invite : undefined);
      // An invite waits for its reply as long as it takes.
      if (offer === null) link.status = 'waiting';
      else if (!link.isOpen) this.startConnectTimeout(link, CARRY_MS + CONNECT_MS);
      this.publishLinkState();
      return code;
    } catch (error) {
      // A link without a code would keep its id and its place. It is null when creating it was
      // refused, and then a link that already has the id is left alone.
      if (link !== null) this.closeLink(link);
      this.publishLinkState();
      throw error;
    } finally {
      if (this.making === making) this.making = null;
    }
  }

  private findInvited(reply: MeshInvite | null): DirectLink | undefined {
    // A reply with a mesh member needs a mesh, and one without it needs a pair.
    if ((reply !== null) !== (this.mode === 'mesh')) return undefined;
    // The reply of a pair names no link, but a pair has a single invite waiting at most.
    if (reply === null) return [...this.links.values()].find(({ status }) => status === 'waiting');
    const isOurs = reply.room === this.cluster && reply.node !== this.ownNode;
    return isOurs ? this.links.get(reply.link) : undefined;
  }

  private createLink(id: string, remoteNode: string | null): DirectLink {
    if (this.links.has(id)) throw new DirectConnectError('USED_INVITE');
    // Clears away ended links before counting, so that they do not use up the 16 places.
    for (const old of this.links.values()) if (isOver(old)) this.closeLink(old);
    if (this.links.size >= MAX_LINKS) throw new DirectConnectError('TOO_MANY_LINKS');
    const link = new DirectLink(id, remoteNode);
    this.links.set(id, link);
    // The listeners end with this signal, so a closed link cannot change the status afterwards.
    const { peer, ended: signal } = link;
    peer.addEventListener('datachannel', ({ channel }) => this.attachDataChannel(link, channel), {
      signal,
    });
    peer.addEventListener(
      'connectionstatechange',
      () => {
        if (peer.connectionState === 'failed') this.setLinkStatus(link, 'failed');
        // A neighbour who has left is no weak line, though the connection says so some seconds later.
        else if (link.isOpen) {
          const isWeak = peer.connectionState === 'disconnected';
          this.setLinkStatus(link, isWeak ? 'degraded' : 'connected');
        }
      },
      { signal },
    );
    // One interval serves all links. It begins with the first and stops by itself when nothing is
    // left to do.
    this.keepalive ??= setInterval(() => this.linkKeepaliveTick(), KEEPALIVE_MS);
    this.publishLinkState();
    return link;
  }

  private closeLink(link: DirectLink): void {
    // Work that ends late may close a link whose id has passed to a newer one, which must stay in
    // the map.
    if (this.links.get(link.id) === link) this.links.delete(link.id);
    link.close();
  }

  private setLinkStatus(link: DirectLink, status: DirectConnectStatus): void {
    link.status = status;
    this.publishLinkState();
  }

  private startConnectTimeout(link: DirectLink, milliseconds: number): void {
    link.startTimeout(milliseconds, () => {
      if (!link.isOpen) this.setLinkStatus(link, 'failed');
    });
  }

  private attachDataChannel(link: DirectLink, channel: RTCDataChannel): void {
    // A link has one channel. A further one, or one that comes after the end, is closed at once.
    if (link.ended.aborted || link.channel !== null) {
      channel.close();
      return;
    }
    link.channel = channel;
    const whileLinked = { signal: link.ended };
    const greet = () => {
      // Browsers announce a channel that came open already once more.
      if (link.lastPong > 0) return;
      link.stopTimeout();
      // Opening counts as a first pong. Silence is measured from here, and a repeated opening is
      // recognised by it.
      link.lastPong = Date.now();
      link.send(helloFrame());
      this.setLinkStatus(link, 'connected');
      void this.computeLinkVerificationCode(link);
    };
    channel.addEventListener('open', greet, whileLinked);
    channel.addEventListener('close', () => this.setLinkStatus(link, 'closed'), whileLinked);
    channel.addEventListener('error', () => this.setLinkStatus(link, 'failed'), whileLinked);
    channel.addEventListener(
      'message',
      ({ data }: MessageEvent<unknown>) => {
        if (typeof data === 'string') this.takeFrame(link, data);
      },
      whileLinked,
    );
    // The channel may be open already when it gets here, and its event would not come again.
    if (channel.readyState === 'open') greet();
  }

  private async computeLinkVerificationCode(link: DirectLink): Promise<void> {
    await link.readVerificationCode();
    // The link may have been closed during the computation, and then there is nothing to show.
    if (!link.ended.aborted) this.publishLinkState();
  }

  private takeFrame(link: DirectLink, data: string): void {
    // In a mesh the conversation has frames of its own, but acknowledgements and pings are still
    // link frames, so whatever is no mesh frame is tried as one of those.
    const meshFrame = this.mode === 'mesh' ? parseMeshFrame(data) : null;
    if (meshFrame !== null) {
      this.takeMeshFrame(link, meshFrame);
      return;
    }
    const frame = parseLinkFrame(data);
    if (frame !== null && this.takeLinkFrame(link, frame)) this.state.touch();
  }

  private takeMeshFrame(from: DirectLink, frame: MeshFrame): void {
    if (frame.room !== this.cluster) return;
    // Acknowledged even when it is a repeat: the neighbour sends again because an earlier
    // acknowledgement may have been lost.
    from.send({ type: 'ack', id: frame.id });
    if (!this.markFrameSeen(frame.id)) return;
    // An own message can come back around a ring. It is in the store already and must not appear
    // as received.
    if (frame.sender !== this.ownNode) {
      this.state.receive(frame.id, frame.text, frame.at, frame.sender.slice(0, 8));
    }
    if (frame.ttl === 0) return;
    // Each device takes one hop off. A frame that arrives with 1 goes on with 0, and whoever gets
    // that shows it without passing it on.
    const relayed = { ...frame, ttl: frame.ttl - 1 };
    // Relayed frames are not entered in the deliveries: the device that wrote the message is the
    // one that repeats it.
    for (const link of this.links.values()) if (link !== from) link.send(relayed);
  }

  /** False when it means nothing here. */
  private takeLinkFrame(link: DirectLink, frame: LinkFrame): boolean {
    switch (frame.type) {
      case 'message':
        if (this.mode === 'mesh') break;
        // A message without an id cannot be acknowledged. It gets a new id below, or the store
        // would take all such messages for the same one.
        if (frame.id !== '') link.send({ type: 'ack', id: frame.id });
        this.state.receive(frame.id || crypto.randomUUID(), frame.text, frame.at);
        break;
      case 'ack':
        // Also false for the acknowledgement of a relayed message, which is not among the own
        // ones.
        if (!this.deliveries.acknowledge(frame.id, link.id)) return false;
        this.state.markDelivered(frame.id);
        break;
      case 'ping':
        link.send({ type: 'pong', nonce: frame.nonce, at: Date.now() });
        break;
      case 'pong':
        link.lastPong = Date.now();
        // Brings a degraded link back at once, without waiting for the next tick.
        this.setLinkStatus(link, 'connected');
        break;
      case 'hello':
        break;
    }
    return true;
  }

  /** False for a message that came by here before. */
  private markFrameSeen(id: string): boolean {
    if (this.seen.has(id)) return false;
    this.seen.add(id);
    // A set keeps the order of insertion, so its first entry is the oldest. One goes for each one
    // added beyond 4096.
    const [oldest] = this.seen;
    if (this.seen.size > MAX_SEEN && oldest !== undefined) this.seen.delete(oldest);
    return true;
  }

  private linkKeepaliveTick(): void {
    const now = Date.now();
    for (const link of this.links.values()) {
      if (!link.isOpen) continue;
      link.send({ type: 'ping', nonce: crypto.randomUUID(), at: now });
      // Judged by earlier pongs, since the answer to the ping just sent cannot be here yet.
      link.status = now - link.lastPong > SILENCE_MS ? 'degraded' : 'connected';
    }
    // A link that is gone gets nothing, but the attempt counts, so its messages come to an end
    // too.
    this.deliveries.resendDue((frame, link) => this.links.get(link)?.send(frame));
    // Goes on without links while messages are pending, because these ticks are what finally gives
    // them up.
    if (this.links.size === 0 && this.deliveries.isEmpty) this.stopKeepalive();
    this.publishLinkState();
  }

  private stopKeepalive(): void {
    clearInterval(this.keepalive);
    this.keepalive = undefined;
  }

  /**
   * The best link speaks for all. One connected and one waiting make connected, an open but silent
   * one makes degraded, ended links alone make failed, and no links at all make closed.
   */
  private overallStatus(): DirectConnectStatus {
    const links = [...this.links.values()];
    const open = links.filter(({ isOpen }) => isOpen);
    const has = (status: DirectConnectStatus) => links.some((link) => link.status === status);
    if (open.some(({ status }) => status === 'connected')) return 'connected';
    if (open.length > 0) return 'degraded';
    if (has('waiting')) return 'waiting';
    if (has('connecting')) return 'connecting';
    return links.length > 0 ? 'failed' : 'closed';
  }

  private publishLinkState(): void {
    const links = [...this.links.values()];
    this.state.setNetwork(
      this.mode,
      links.map(({ id, status, verificationCode }) => ({ id, status, verificationCode })),
    );
    this.state.setStatus(this.overallStatus());
    this.state.setVerificationCode(links.find(({ isOpen }) => isOpen)?.verificationCode ?? null);
    // A new version of the app would load the page anew, and the line would be gone.
    setBusy('direct-connect', !links.every(isOver));
  }
}

export const directConnect = new DirectConnect(useDirectConnectStore);

// The links are those of whoever made them. Left alone, they would fill the store again for the next person.
keepLocalState({
  reset: () => {
    // The engine goes first, because its reset still writes to the store: failed messages and the
    // status closed. Clearing afterwards leaves the store empty and idle.
    directConnect.resetDirectConnect();
    useDirectConnectStore.getState().clear();
  },
});
