import { checkGroupMembership } from '@/crypto/group/membershipCheck';
import { getGroupSecurity } from '@/crypto/keyServer';

/** Newcomers come in groups, and all of them ask everybody. */
const VALID_FOR = 2000;

/** Who may have the key of a room: whoever gets the keys of what the account writes in the group. */
export class KeyAudience {
  private members: Promise<number[]> = Promise.resolve([]);
  private checkedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly userId: number,
    private readonly dialogId: number,
  ) {}

  async includes(userId: number): Promise<boolean> {
    // Another device of the account reads what is sealed for the account.
    if (userId === this.userId) return true;
    if (performance.now() - this.checkedAt > VALID_FOR) {
      this.checkedAt = performance.now();
      this.members = this.check();
    }
    return (await this.members).includes(userId);
  }

  private async check(): Promise<number[]> {
    const security = await getGroupSecurity(this.dialogId);
    return (await checkGroupMembership(this.userId, this.dialogId, security)).members;
  }
}
