import { repeatIfLost } from './askAgain';
import { mayBeDone } from './errors';

interface SavedState<Content, Saved> {
  /** The server refuses because it has a newer version than the one that the content began with. */
  isOutdated: (error: unknown) => boolean;
  isSame: (saved: Saved, content: Content) => boolean;
}

interface SaveRequest<Saved> {
  /** Over this version instead of the one that the person began with. */
  save: (over?: Saved) => Promise<Saved>;
  /** As the server has it now. */
  read: () => Promise<Saved>;
}

/**
 * For what is saved by version: the newer one that the server has may be one's own, saved by a request whose answer was
 * lost.
 */
export class OwnSaves<Content, Saved> {
  /** Sent, and maybe arrived although no answer came. */
  private unconfirmed: readonly Content[] = [];

  constructor(private readonly state: SavedState<Content, Saved>) {}

  async send(content: Content, { save, read }: SaveRequest<Saved>): Promise<Saved> {
    const { isOutdated, isSame } = this.state;
    const earlier = this.unconfirmed;
    this.unconfirmed = [...earlier, content];
    const saved = await save().catch(async (error: unknown) => {
      if (mayBeDone(error)) {
        const newest = await repeatIfLost(read).catch(() => null);
        if (newest !== null && isSame(newest, content)) return newest;
      }
      if (!isOutdated(error) || earlier.length === 0) throw error;
      const newest = await read();
      if (!earlier.some((own) => isSame(newest, own))) throw error;
      return isSame(newest, content) ? newest : save(newest);
    });
    this.forget();
    return saved;
  }

  forget(): void {
    this.unconfirmed = [];
  }
}
