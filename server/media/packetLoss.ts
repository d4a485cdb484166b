/** How many packets of a stream did not arrive since the last look. */
export class PacketLoss {
  private first = 0;
  private last: number | null = null;
  private received = 0;

  take(sequenceNumber: number): void {
    this.received += 1;
    if (this.last === null) {
      this.first = sequenceNumber;
      this.last = sequenceNumber;
      return;
    }
    const step = (sequenceNumber - this.last) & 0xffff;
    if (step < 0x8000) this.last += step;
  }

  /** Between 0 and 1. */
  look(): number {
    const expected = this.last === null ? 0 : this.last - this.first + 1;
    const lost = expected > 0 ? Math.max(0, 1 - this.received / expected) : 0;
    if (this.last !== null) this.first = this.last + 1;
    this.received = 0;
    return lost;
  }
}
