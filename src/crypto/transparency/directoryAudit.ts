export interface ExpectedIdentity {
  userId: number;
  identityKey?: string | null;
  signingKey?: string | null;
  mlKemKey?: string | null;
}

export type DirectoryAudit =
  | { status: 'confirmed'; treeSize: number; historicalSigningKeys?: string[] }
  | { status: 'unpublished' }
  | { status: 'unavailable'; reason: string };

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const auditPeerDirectory: (
  ownUserId: number,
  expected: ExpectedIdentity,
  options?: { includeSigningHistory?: boolean },
) => Promise<DirectoryAudit> = notBuilt;
