export interface RepairOptions {
  force?: boolean;
  repairMissingPublishedKeys?: boolean;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

/** Whether a fresh pool was published. */
export const repairPrekeyCollision: (userId: number, options?: RepairOptions) => Promise<boolean> =
  notBuilt;
