/** One field of an answer; undefined when the answer lacks it. */
export async function answerField<T>(
  answer: Promise<Record<string, unknown> | undefined>,
  name: string,
): Promise<T> {
  return (await answer)?.[name] as T;
}
