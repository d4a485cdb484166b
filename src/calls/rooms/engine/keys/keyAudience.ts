import type { GroupSecurityMember } from '@/contract/encryption';
import { checkGroupMembership } from '@/crypto/group/membershipCheck';
import { getGroupSecurity } from '@/crypto/keyServer';

/** Newcomers come in groups, and all of them ask everybody. */
const VALID_FOR = 2000;

/** Who may have the key of a room: whoever gets the keys of what the account writes in the group. */
export class KeyAudience {
  private members: Promise<GroupSecurityMember[]> = Promise.resolve([]);
  private checkedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly userId: number,
    private readonly dialogId: number,
  ) {}

  async includes(userId: number): Promise<boolean> {
    // Another device of the account reads what is sealed for the account.
    return userId === this.userId || (await this.find(userId)) !== undefined;
  }

  /** With the keys that the server lists. */
  async find(userId: number): Promise<GroupSecurityMember | undefined> {
    if (performance.now() - this.checkedAt > VALID_FOR) {
      this.checkedAt = performance.now();
      this.members = this.check();
    }
    return (await this.members).find(({ id }) => id === userId);
  }

  private async check(): Promise<GroupSecurityMember[]> {
    const security = await getGroupSecurity(this.dialogId);
    const { members } = await checkGroupMembership(this.userId, this.dialogId, security);
    return security.members.filter(({ id }) => members.includes(id));
  }
}
