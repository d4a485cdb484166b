import * as v from 'valibot';

// What records are made of. A later server may send values that this release does not know: such a field takes its
// default, so that it hides neither its record nor a whole page of them. Only what nothing works without is strict.

/** Of an account, a conversation or a message. */
export const id = v.custom<number>((value) => Number.isSafeInteger(value) && Number(value) > 0);
export const text = v.fallback(v.string(), '');
export const nullableText = v.fallback(v.nullable(v.string()), null);
export const optionalText = v.fallback(v.optional(v.string()), undefined);
export const flag = v.fallback(v.boolean(), false);
export const count = v.fallback(v.number(), 0);

/** The records of a list that can be read. */
export function readable<Schema extends v.GenericSchema>(
  schema: Schema,
  records: readonly unknown[],
): v.InferOutput<Schema>[] {
  return records.flatMap((record) => {
    const { success, output } = v.safeParse(schema, record);
    return success ? [output] : [];
  });
}
