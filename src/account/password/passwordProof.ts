import {
  computeClientProof,
  generateClientEphemeral,
  SrpError,
  type SrpGroup,
  verifyServerProof,
} from './srp';

interface Challenge {
  salt: string;
  B: string;
  /** Named by the server at sign-in, where the person may have typed an e-mail address. */
  srpIdentity?: string;
}

interface PasswordProof<C extends Challenge, A extends { M2: string }> {
  group: SrpGroup;
  identity: string;
  password: string;
  begin: (Ahex: string) => Promise<C>;
  finish: (M1hex: string, challenge: C) => Promise<A>;
  /** Said when the server cannot prove in return that it knows the verifier. */
  refusal: string;
}

/** Proves a password to the server, and the server to this device. */
export async function provePassword<C extends Challenge, A extends { M2: string }>({
  group,
  identity,
  password,
  begin,
  finish,
  refusal,
}: PasswordProof<C, A>): Promise<A> {
  const ephemeral = generateClientEphemeral(group);
  const challenge = await begin(ephemeral.Ahex);
  const { M1hex, Khex } = await computeClientProof({
    identity: challenge.srpIdentity ?? identity,
    password,
    saltHex: challenge.salt,
    ephemeral,
    Bhex: challenge.B,
    group,
  });
  const answer = await finish(M1hex, challenge);
  if (!(await verifyServerProof(ephemeral.Ahex, M1hex, Khex, answer.M2))) {
    throw new SrpError(refusal, 'SRP_SERVER_PROOF');
  }
  return answer;
}
