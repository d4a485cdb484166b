import { createHash } from 'node:crypto';

function sha256(...parts: Buffer[]): Buffer {
  const hash = createHash('sha256');
  for (const part of parts) hash.update(part);
  return hash.digest();
}

const LEAF = Buffer.of(0);
const NODE = Buffer.of(1);

export function leafHash(data: Buffer): Buffer {
  return sha256(LEAF, data);
}

/** The greatest power of two below `size`. */
function leftPart(size: number): number {
  return 2 ** (31 - Math.clz32(size - 1));
}

/** The append-only tree of RFC 9162, section 2.1. Full subtrees are kept, so a proof takes logarithmic time. */
export class MerkleTree {
  /** `levels[h][i]` covers the leaves from i · 2^h up to (i + 1) · 2^h. */
  private readonly levels: Buffer[][] = [[]];

  get size(): number {
    return this.levels[0]?.length ?? 0;
  }

  append(leaf: Buffer): void {
    let hash = leaf;
    for (let height = 0; ; height += 1) {
      this.levels[height] ??= [];
      const level = this.levels[height] as Buffer[];
      level.push(hash);
      if (level.length % 2 === 1) return;
      hash = sha256(NODE, level.at(-2) as Buffer, hash);
    }
  }

  rootHash(size = this.size): Buffer {
    return size === 0 ? sha256() : this.hashOf(0, size);
  }

  /** From the leaf upwards. */
  inclusionProof(leaf: number, size: number): Buffer[] {
    return this.pathFrom(leaf, 0, size);
  }

  consistencyProof(first: number, second: number): Buffer[] {
    return first === 0 || first === second ? [] : this.subProof(first, 0, second, true);
  }

  private hashOf(start: number, end: number): Buffer {
    const size = end - start;
    const height = Math.log2(size);
    // Only the rightmost subtrees are not full, and each full one starts at a multiple of its size.
    const kept = Number.isInteger(height) ? this.levels[height]?.[start / size] : undefined;
    if (kept !== undefined) return kept;
    const middle = start + leftPart(size);
    return sha256(NODE, this.hashOf(start, middle), this.hashOf(middle, end));
  }

  private pathFrom(leaf: number, start: number, end: number): Buffer[] {
    if (end - start === 1) return [];
    const middle = start + leftPart(end - start);
    return leaf < middle
      ? [...this.pathFrom(leaf, start, middle), this.hashOf(middle, end)]
      : [...this.pathFrom(leaf, middle, end), this.hashOf(start, middle)];
  }

  private subProof(first: number, start: number, end: number, whole: boolean): Buffer[] {
    if (first === end) return whole ? [] : [this.hashOf(start, end)];
    const middle = start + leftPart(end - start);
    return first <= middle
      ? [...this.subProof(first, start, middle, whole), this.hashOf(middle, end)]
      : [...this.subProof(first, middle, end, false), this.hashOf(start, middle)];
  }
}
