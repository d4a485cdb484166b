/*
 * Remembers own messages by id, with the links that still owe an acknowledgement. There is no
 * timer in here: the owner calls for the resending regularly and supplies the way to send. A
 * message leaves the list when the last link has acknowledged it or when it is given up, and it is
 * reported as failed just in case no link ever acknowledged it.
 */
import type { LinkFrame, MeshFrame } from './frames';

const RESEND_AFTER_MS = 2500;
/**
 * Together with the first sending, a silent link gets a message 9 times.
 */
const MAX_RESENDS = 8;

export type MessageFrame = MeshFrame | Extract<LinkFrame, { type: 'message' }>;

interface PendingDelivery {
  frame: MessageFrame;
  /** The links that have not acknowledged it. */
  links: Set<string>;
  sentAt: number;
  resends: number;
  /**
   * One acknowledgement is enough: giving up on the other links later does not make the message a
   * failed one.
   */
  isDelivered: boolean;
}

/** Own messages until every neighbour has acknowledged them. */
export class Deliveries {
  private readonly pending = new Map<string, PendingDelivery>();

  constructor(private readonly markFailed: (id: string) => void) {}

  get isEmpty(): boolean {
    return this.pending.size === 0;
  }

  add(frame: MessageFrame, links: readonly string[]): void {
    this.pending.set(frame.id, {
      frame,
      links: new Set(links),
      sentAt: Date.now(),
      resends: 0,
      isDelivered: false,
    });
  }

  /** Whether that link was still to acknowledge this message. */
  acknowledge(id: string, link: string): boolean {
    const delivery = this.pending.get(id);
    // Deleting tells whether the link was still in the set, so a repeated acknowledgement, or one
    // from a link that never got the message, yields false.
    if (!delivery?.links.delete(link)) return false;
    delivery.isDelivered = true;
    if (delivery.links.size === 0) this.pending.delete(id);
    return true;
  }

  resendDue(send: (frame: MessageFrame, link: string) => void): void {
    const now = Date.now();
    for (const [id, delivery] of this.pending) {
      if (now - delivery.sentAt < RESEND_AFTER_MS) continue;
      // Checked once the last resend has had its time too. With a call every 5 seconds, the
      // resends go out from second 5 to second 40, and second 45 gives up.
      if (delivery.resends >= MAX_RESENDS) {
        this.giveUp(id, delivery);
        continue;
      }
      for (const link of delivery.links) send(delivery.frame, link);
      delivery.sentAt = now;
      delivery.resends += 1;
    }
  }

  clear(): void {
    // A map may lose the current entry while it is being walked through.
    for (const [id, delivery] of this.pending) this.giveUp(id, delivery);
  }

  private giveUp(id: string, { isDelivered }: PendingDelivery): void {
    this.pending.delete(id);
    if (!isDelivered) this.markFailed(id);
  }
}
