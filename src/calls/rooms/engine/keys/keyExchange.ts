import { getSocket } from '@/api/socket';
import { accountOf, isHidden, lowestIdentity } from '@/calls/rooms/engine/identities';
import type { MediaRoom } from '@/calls/rooms/engine/media/mediaRoom';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { RecordingKey, RoomServerEvents } from '@/contract/rooms';
import { ownKeys } from '@/crypto/identity/ownKeys';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { base64Encode } from '@/lib/bytes';
import type { Session } from '@/session/session';
import { KeyAudience } from './keyAudience';
import { createRoomKey, encodeRoomKey, isNewer, parseRoomKey, type RoomKey } from './roomKey';
import { copyRoomKey, isRoomKeyCopy, openRoomKeyCopy } from './roomKeyCopy';
import { openRoomKey, sealRoomKey } from './sealedRoomKey';

type KeyRequest = Parameters<RoomServerEvents['room_key_request']>[0];
type KeyShare = Parameters<RoomServerEvents['room_key_share']>[0];

const ASK_EVERY = 2500;
const MOST_REQUESTS = 8;
const MOST_ASKED = 64;
const OTHERS_ANSWER_AFTER = 1500;
const GREET_AFTER = 800;
const PARKED_FOR = 15_000;
const SENDER_JOINS_WITHIN = 8000;
const LOOK_EVERY = 250;
const RENEW_AFTER = 3000;
const SWITCH_AFTER = 1200;
const NEXT_TURN_AFTER = 3000;
const REACT_EVERY = 5000;

const noTimer = (): void => undefined;

export interface KeyRoom {
  session: Session;
  dialogId: number;
  identity: string;
  media: MediaRoom;
  isOver: boolean;
  after: (delay: number, run: () => void) => () => void;
}

/**
 * The one key of a room. Whoever is there first makes it, newcomers ask for it, and after somebody has left the lowest
 * identity replaces it. The latest key is the right one, in whatever order keys arrive.
 */
export class KeyExchange {
  /** The latest key, which the others get. */
  private key: RoomKey | null = null;
  /** What the own media are sealed with. */
  private inUse: RoomKey | null = null;
  /** In use since before a recording: it does not count as safe any more. */
  private spoiled: RoomKey | null = null;
  private readonly audience: KeyAudience;
  /** Who asked before the media server had announced them, with the time. */
  private readonly parked = new Map<string, number>();
  private readonly reactedAt = new Map<string, number>();
  private readonly askedAt = new Map<string, number>();
  /** The key that each identity was sent last. */
  private readonly given = new Map<string, RoomKey>();
  private stopAsking = noTimer;
  private stopRenewal = noTimer;
  private stopSwitch = noTimer;

  constructor(
    private readonly room: KeyRoom,
    private isRecorded: boolean,
    private readonly tellChange: () => void,
  ) {
    this.audience = new KeyAudience(room.session.userId, room.dialogId);
  }

  get hasKey(): boolean {
    return this.key !== null;
  }

  /** Begins anew, also when it has asked before. */
  ask(): void {
    this.stopAsking();
    if (this.key === null && !this.room.isOver) this.askAgain(1);
  }

  private askAgain(attempt: number): void {
    const { media, dialogId, identity } = this.room;
    const others = media.otherIdentities;
    if (others.length === 0) {
      void this.makeFirst();
    } else if (attempt > MOST_REQUESTS || this.cameFirst()) {
      if (attempt > 1) console.warn('[room] no key received; creating a fresh room key');
      void this.makeFirst().then(() => this.shareWithAll());
    } else {
      const accounts = new Set(others.map(accountOf).filter((userId) => userId !== null));
      const toUserIds = [...accounts].slice(0, MOST_ASKED);
      getSocket().emit('room_key_request', { dialogId, identity, toUserIds });
      this.stopAsking = this.room.after(ASK_EVERY, () => this.askAgain(attempt + 1));
    }
  }

  /**
   * Others may have come while this device was still connecting. They have nobody else to get a key from. The media
   * server tells arrivals by the second: within one, the lowest identity was first.
   */
  private cameFirst(): boolean {
    const { me, others } = this.room.media;
    const { identity } = this.room;
    const at = me.joinedAt;
    return others.every(
      (other) =>
        !isHidden(other.identity) &&
        at !== null &&
        other.joinedAt !== null &&
        (at < other.joinedAt || (at === other.joinedAt && identity < other.identity)),
    );
  }

  /** For a room in which nobody has a key. */
  async makeFirst(): Promise<void> {
    await this.install(createRoomKey(this.key));
  }

  private async install(key: RoomKey): Promise<void> {
    this.stopAsking();
    this.key = key;
    await this.room.media.sealWith(key.key, key.keyIndex);
    if (this.room.isOver) return;
    this.inUse = key;
    this.showState();
  }

  showState(): void {
    const { inUse, key } = this;
    const isSafe = !this.isRecorded && this.room.media.isEncrypting && key !== this.spoiled;
    const isRenewed = inUse !== null && inUse !== key;
    const e2ee = isRenewed && !this.isRecorded ? 'rotating' : inUse && isSafe ? 'ready' : 'pending';
    useRoomStore.getState().patch({ e2ee, keyIndex: inUse?.keyIndex ?? 0 });
    this.tellChange();
  }

  private shareWithAll(): void {
    for (const identity of this.room.media.otherIdentities) void this.share(identity);
  }

  /** Whoever has asked again for what they were sent could not open it. */
  private async share(identity: string, hasAskedAgain = false): Promise<void> {
    const { room, key } = this;
    const { session, dialogId } = room;
    const userId = accountOf(identity);
    if (key === null || userId === null) return;
    const keys = ownKeys(session);
    if (keys === null) {
      console.warn('[room] cannot share key: identity locked');
      return;
    }
    try {
      if (!(await this.audience.includes(userId))) return;
      const text = encodeRoomKey(dialogId, key);
      const forms = [await sealRoomKey(keys, session.userId, userId, text)];
      const member = hasAskedAgain ? await this.audience.find(userId) : undefined;
      if (member !== undefined && userId !== session.userId) {
        const copy = await copyRoomKey(keys, session.userId, dialogId, member, text);
        if (copy !== null) forms.unshift(copy);
      }
      // Somebody who has left meanwhile gets nothing any more, and nobody a key that was replaced.
      if (room.isOver || !room.media.has(identity)) return;
      if (this.key !== key) return void this.share(identity, hasAskedAgain);
      this.given.set(identity, key);
      const { keyIndex, epoch } = key;
      const [toUserId, toIdentity, fromIdentity] = [userId, identity, room.identity];
      for (const sealed of forms) {
        const share = { dialogId, toUserId, toIdentity, fromIdentity, sealed, keyIndex, epoch };
        getSocket().emit('room_key_share', share);
      }
    } catch (error) {
      console.warn('[room] cannot seal key for', userId, error);
    }
  }

  takeRequest({ dialogId, fromIdentity: requester, fromUserId }: KeyRequest): void {
    const { media, identity } = this.room;
    if (dialogId !== this.room.dialogId || this.key === null || requester === identity) return;
    if (accountOf(requester) !== fromUserId) return;
    if (!media.has(requester)) {
      this.parked.set(requester, Date.now());
      return;
    }
    const holders = [identity, ...media.otherIdentities.filter((each) => each !== requester)];
    const hasAskedAgain = this.given.get(requester) === this.key;
    if (hasAskedAgain || lowestIdentity(holders) === identity) {
      void this.share(requester, hasAskedAgain);
    } else {
      this.shareLater(requester, OTHERS_ANSWER_AFTER);
    }
  }

  private shareLater(identity: string, delay: number): void {
    this.room.after(delay, () => {
      if (!this.parked.has(identity) && this.room.media.has(identity)) void this.share(identity);
    });
  }

  private answerParked(): void {
    if (this.key === null) return;
    for (const [identity, askedAt] of this.parked) {
      const isLate = Date.now() - askedAt > PARKED_FOR;
      const isThere = this.room.media.has(identity);
      if (isLate || isThere) this.parked.delete(identity);
      if (isThere && !isLate) void this.share(identity);
    }
  }

  async takeShare(share: KeyShare): Promise<void> {
    const { room } = this;
    const { dialogId, toIdentity, fromIdentity, fromUserId, sealed } = share;
    if (dialogId !== room.dialogId || toIdentity !== room.identity) return;
    if (accountOf(fromIdentity) !== fromUserId) return;
    const keys = ownKeys(room.session);
    if (keys === null) {
      console.warn('[room] cannot open key: identity locked');
      return;
    }
    let key: RoomKey | null;
    try {
      const [text, isAllowed] = await Promise.all([
        this.open(keys, fromUserId, sealed),
        this.audience.includes(fromUserId),
      ]);
      if (!isAllowed) return;
      key = parseRoomKey(text, dialogId);
    } catch (error) {
      console.warn('[room] cannot open key from', fromUserId, error);
      if (share.epoch > (this.key?.epoch ?? 0)) this.askOnce(fromIdentity, fromUserId);
      return;
    }
    if (key === null) console.warn('[room] malformed key from', fromUserId);
    else if (await this.appears(fromIdentity)) await this.take(key, fromIdentity);
  }

  private async open(keys: OwnIdentity, senderId: number, sealed: string): Promise<string> {
    const { session, dialogId } = this.room;
    if (!isRoomKeyCopy(sealed)) return openRoomKey(keys, session.userId, senderId, sealed);
    const sender = await this.audience.find(senderId);
    if (sender === undefined) throw new Error('The sender is not in the group');
    return openRoomKeyCopy(keys, session.userId, dialogId, sender, sealed);
  }

  /** For a key that another device of the account could open. */
  private askOnce(identity: string, userId: number): void {
    const now = Date.now();
    if (now - (this.askedAt.get(identity) ?? 0) < REACT_EVERY) return;
    this.askedAt.set(identity, now);
    const { dialogId, identity: me } = this.room;
    getSocket().emit('room_key_request', { dialogId, identity: me, toUserIds: [userId] });
  }

  private async take(key: RoomKey, sender: string): Promise<void> {
    if (isNewer(key, this.key)) {
      await this.install(key);
      this.answerParked();
    } else if (this.key?.epoch !== key.epoch) {
      void this.share(sender);
    }
  }

  /** The socket may be faster than the media server. */
  private async appears(identity: string): Promise<boolean> {
    const { room } = this;
    for (let waited = 0; !room.isOver; waited += LOOK_EVERY) {
      if (room.media.has(identity)) return true;
      if (waited >= SENDER_JOINS_WITHIN) return false;
      await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY));
    }
    return false;
  }

  welcome(identity: string): void {
    this.answerParked();
    if (this.key !== null && accountOf(identity) !== null) this.shareLater(identity, GREET_AFTER);
  }

  /** Whoever has left must not understand what is said from now on. */
  renewAfterDeparture(identity: string): void {
    this.parked.delete(identity);
    this.given.delete(identity);
    const { media, identity: me } = this.room;
    // Also without a key: by then it may have come, and it is the one that they know.
    if (lowestIdentity([me, ...media.otherIdentities]) !== me) return;
    this.stopRenewal();
    this.stopRenewal = this.room.after(RENEW_AFTER, () => this.renew());
  }

  /** The own media follow a little later: sealed with a key that nobody has yet, they would be silence. */
  private renew(): void {
    if (this.key === null) return;
    const next = createRoomKey(this.key);
    this.key = next;
    this.showState();
    void this.room.media.alsoOpenWith(next.key, next.keyIndex);
    this.shareWithAll();
    this.stopSwitch();
    this.stopSwitch = this.room.after(SWITCH_AFTER, () => {
      if (this.key === next) void this.install(next);
    });
  }

  /**
   * The recorder wants a key, though nobody seals while it runs. It gets one that the room never uses: with it, nothing
   * opens that is said before or after.
   */
  makeForRecorder(): RecordingKey {
    const { key, keyIndex } = createRoomKey(this.key);
    return { key: base64Encode(key), keyIndex };
  }

  setRecorded(isRecorded: boolean): void {
    const wasRecorded = this.isRecorded;
    this.isRecorded = isRecorded;
    if (wasRecorded && !isRecorded) this.replaceSpoiled();
    this.showState();
  }

  /**
   * Older versions of the app give the server the key in use. The lowest identity replaces it; if it does not, the next
   * one does.
   */
  private replaceSpoiled(): void {
    const { media, identity } = this.room;
    const { key } = this;
    if (key === null) return;
    this.spoiled = key;
    const visible = media.otherIdentities.filter((each) => !isHidden(each));
    const turn = [identity, ...visible].toSorted().indexOf(identity);
    const isStillSpoiled = () => this.key === key && !this.isRecorded;
    this.room.after(turn * NEXT_TURN_AFTER, () => {
      if (isStillSpoiled()) this.renew();
    });
  }

  /** Each side learns the other's key, and the later one wins. */
  repair(identity: string, message: string): void {
    const { dialogId, identity: me } = this.room;
    const now = Date.now();
    // Whoever has no key yet is asking for it anyway.
    if (identity === me || this.key === null) return;
    if (now - (this.reactedAt.get(identity) ?? 0) < REACT_EVERY) return;
    this.reactedAt.set(identity, now);
    console.warn('[room] cannot decrypt', identity, message);
    const userId = accountOf(identity);
    if (userId === null) return;
    void this.share(identity);
    getSocket().emit('room_key_request', { dialogId, identity: me, toUserIds: [userId] });
  }
}
