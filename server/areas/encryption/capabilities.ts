/*
 * Publishes a signed statement of capabilities for each account and serves it to signed-in users.
 * An upload is parsed, matched with the account and its signing key, and compared with the
 * sequence number stored before, and only then saved. The statement is kept as the text that was
 * posted, next to its signature.
 */
import type { PublishedCapabilities } from '../../../src/contract/encryption.ts';
import {
  type Api,
  answer,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import { keysOf, saveKeys } from '../../rows/accountKeys.ts';
import { importP256Key, isMilliseconds, isSignedBy, isU32, joinBytes, u32, u64 } from './bytes.ts';

interface Statement {
  v: number;
  userId: number;
  seq: number;
  issuedAt: number;
  minimum: string;
  caps: string[];
}

function readStatement(text: string): Statement {
  try {
    const statement = JSON.parse(text) as Statement;
    const { v, userId, seq, issuedAt, minimum, caps } = statement;
    // These ranges are what u32 and u64 can write, so statementBytes does not throw later on.
    const numbersHold = [v, userId, seq].every(isU32) && isMilliseconds(issuedAt);
    // A text that parses to null fails in the destructuring above and ends in the same refusal as
    // broken JSON.
    const textsHold = Array.isArray(caps) && [minimum, ...caps].every((t) => typeof t === 'string');
    if (numbersHold && textsHold) return statement;
  } catch {
    // Refused below.
  }
  throw new Refusal(400, 'The capability statement is not valid.');
}

/**
 * The signature covers these bytes and not the JSON text, so spacing and the order of JSON fields
 * do not matter. The order, widths and zero bytes here do: the signing client must build the same
 * row, or its signature fails.
 */
function statementBytes({ v, userId, seq, issuedAt, minimum, caps }: Statement): Buffer {
  return joinBytes(
    'osmire/ocap1/statement/v1',
    null,
    u32(v),
    u32(userId),
    u32(seq),
    u64(issuedAt),
    null,
    minimum,
    null,
    caps.join(','),
  );
}

export function addCapabilityRoutes(api: Api): void {
  api.get('/api/e2ee/capabilities/:userId', (call) => {
    requireUserId(call);
    const { capabilities } = keysOf(call.get('world'), idParam(call, 'userId'));
    if (capabilities === null) return answer(call, { capabilities: null });
    const { statement, signature } = capabilities;
    return answer(call, { capabilities: { statement, signature } });
  });

  api.put('/api/e2ee/capabilities', async (call) => {
    const userId = requireUserId(call);
    const body = await readBody<PublishedCapabilities>(call);
    const text = textField(body, 'statement');
    const signature = textField(body, 'signature');
    const statement = readStatement(text);
    const keys = keysOf(call.get('world'), userId);
    // The order matters: without a signing key there is nothing to import, and a statement that
    // names another account is turned down before its signature is looked at.
    const signed =
      keys.signingKey !== null &&
      statement.userId === userId &&
      isSignedBy(importP256Key(keys.signingKey), statementBytes(statement), signature);
    if (!signed) throw new Refusal(400, 'The capability statement is not signed by this account.');
    // Equal numbers are accepted. With 2 stored, 1 is refused while 2 and 3 replace the statement;
    // with nothing stored, 0 is enough.
    if (statement.seq < (keys.capabilities?.seq ?? 0)) {
      throw new Refusal(409, 'A newer capability statement is published already.');
    }
    keys.capabilities = { statement: text, signature, seq: statement.seq };
    saveKeys(call.get('world'), keys);
    return answer(call, {});
  });
}
