/*
 * What a model thinks and which tools it calls is not meant for the person who asked. Every search here looks at a
 * line, or at a stretch of text, once: replies are long, and anybody may write one that is all line breaks.
 */
const hiddenBlocks =
  /<(think|analysis|tool_call|tool_result|function_call)(?:\s[^<>]*)?>[\s\S]*?(?:<\/\1\s*>|$)/gi;
const shellBlocks = /```(?:bash|sh|shell|console|terminal|tool)[\s\S]*?```/gi;
const commandLine =
  /^\s*(?:\$\s*)?(?:curl\b|wget\b|python[23]?\s+-[cm]|node\s+-e|npm\s+(?:run|install)\b)/;
const toolLine =
  /^\s*(?:tool call|tool result|executing command|running command|command executed)\s*:/i;
const wholeFence = /^```(?:markdown|md|text)[^\S\n]*\n([\s\S]*)$/i;
const FENCE_END = '\n```';

/** A reply that stands in one fence as a whole loses it. */
function unwrap(text: string): string {
  const inside = text.endsWith(FENCE_END)
    ? wholeFence.exec(text.slice(0, -FENCE_END.length))?.[1]
    : undefined;
  return inside === undefined || inside.includes('```') ? text : inside;
}

const asksForCode = (request: string) =>
  /\b(?:code|script|command|curl|example|terminal)\b/i.test(request) ||
  /کد|دستور|اسکریپت/.test(request);

function withoutCommands(text: string): string {
  let continues = false;
  const kept = text.split('\n').filter((line) => {
    const isCommand = continues || commandLine.test(line);
    continues = isCommand && /\\\r?$/.test(line);
    return !isCommand;
  });
  return kept.join('\n');
}

/** What a model thought on the way to its answer is gone, all else stays. */
export const withoutThoughts = (text: string) => text.replace(hiddenBlocks, '').trim();

/** The words of a bot without what its model let slip, and without commands that nobody asked for. */
export function cleanBotReply(text: string, request = ''): string {
  let reply = unwrap(withoutThoughts(text));
  if (!asksForCode(request)) reply = withoutCommands(reply.replace(shellBlocks, ''));
  reply = unwrap(reply.trim());
  const lines = reply.split('\n').filter((line) => !toolLine.test(line));
  return lines.join('\n').trim();
}
