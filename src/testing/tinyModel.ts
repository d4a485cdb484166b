import { apiPost } from '@/api/client';
import { type Bytes, base64Encode, concatBytes, utf8Encode } from '@/lib/bytes';
import { enterCommonWorld } from './world';

const WIDTH = 64;
const HEADS = 4;
const INNER_WIDTH = 128;
const CONTEXT = 8192;

function number(size: number, write: (view: DataView) => void): Bytes {
  const bytes = new Uint8Array(size);
  write(new DataView(bytes.buffer));
  return bytes;
}
const uint32 = (value: number) => number(4, (view) => view.setUint32(0, value, true));
const uint64 = (value: number) => number(8, (view) => view.setBigUint64(0, BigInt(value), true));
const float32 = (value: number) => number(4, (view) => view.setFloat32(0, value, true));
function string(value: string): Bytes {
  const bytes = utf8Encode(value);
  return concatBytes(uint64(bytes.length), bytes);
}

/** How the format numbers the types of its values. */
const types = { uint32: 4, int32: 5, float32: 6, string: 8, list: 9 };

const entry = (key: string, type: number, value: Bytes) =>
  concatBytes(string(key), uint32(type), value);
const textEntry = (key: string, value: string) => entry(key, types.string, string(value));
const countEntry = (key: string, value: number) => entry(key, types.uint32, uint32(value));
const listEntry = (key: string, type: number, values: readonly Bytes[]) =>
  entry(key, types.list, concatBytes(uint32(type), uint64(values.length), ...values));

const byteToken = (byte: number) => `<0x${byte.toString(16).toUpperCase().padStart(2, '0')}>`;

/**
 * One token for each byte, so that the model can read every text. It writes ASCII alone, because it puts bytes
 * together at random: those from 128 on count as control tokens (3), which stand for no text.
 */
const tokens: readonly (readonly [text: string, type: number])[] = [
  ['<unk>', 2],
  ['<s>', 3],
  ['</s>', 3],
  ...Array.from({ length: 256 }, (_, byte) => [byteToken(byte), byte < 128 ? 6 : 3] as const),
  ['\u2581', 1],
];

const template =
  "{% for m in messages %}{{ m['role'] + ': ' + m['content'] + '\\n' }}{% endfor %}" +
  '{% if add_generation_prompt %}assistant: {% endif %}';

const metadata = [
  textEntry('general.architecture', 'llama'),
  textEntry('general.name', 'tiny'),
  countEntry('llama.context_length', CONTEXT),
  countEntry('llama.embedding_length', WIDTH),
  countEntry('llama.block_count', 1),
  countEntry('llama.feed_forward_length', INNER_WIDTH),
  countEntry('llama.attention.head_count', HEADS),
  countEntry('llama.attention.head_count_kv', HEADS),
  entry('llama.attention.layer_norm_rms_epsilon', types.float32, float32(1e-5)),
  countEntry('llama.rope.dimension_count', WIDTH / HEADS),
  textEntry('tokenizer.ggml.model', 'llama'),
  listEntry(
    'tokenizer.ggml.tokens',
    types.string,
    tokens.map(([text]) => string(text)),
  ),
  listEntry(
    'tokenizer.ggml.scores',
    types.float32,
    tokens.map(() => float32(0)),
  ),
  listEntry(
    'tokenizer.ggml.token_type',
    types.int32,
    tokens.map(([, type]) => uint32(type)),
  ),
  countEntry('tokenizer.ggml.bos_token_id', 1),
  countEntry('tokenizer.ggml.eos_token_id', 2),
  countEntry('tokenizer.ggml.unknown_token_id', 0),
  textEntry('tokenizer.chat_template', template),
];

const weights: readonly (readonly [name: string, ...sizes: number[]])[] = [
  ['token_embd.weight', WIDTH, tokens.length],
  ['output_norm.weight', WIDTH],
  ['output.weight', WIDTH, tokens.length],
  ['blk.0.attn_norm.weight', WIDTH],
  ['blk.0.attn_q.weight', WIDTH, WIDTH],
  ['blk.0.attn_k.weight', WIDTH, WIDTH],
  ['blk.0.attn_v.weight', WIDTH, WIDTH],
  ['blk.0.attn_output.weight', WIDTH, WIDTH],
  ['blk.0.ffn_norm.weight', WIDTH],
  ['blk.0.ffn_gate.weight', WIDTH, INNER_WIDTH],
  ['blk.0.ffn_up.weight', WIDTH, INNER_WIDTH],
  ['blk.0.ffn_down.weight', INNER_WIDTH, WIDTH],
];

const padded = (bytes: Bytes) => concatBytes(bytes, new Uint8Array(-bytes.length & 31));

/** A GGUF file of 300 KB that loads like any other model, and talks nonsense: its weights are random. */
export function makeTinyModel(): Bytes {
  // The same nonsense every time.
  let seed = 7;
  const random = () => {
    seed = (Math.imul(seed, 1103515245) + 12345) & 0x7fffffff;
    return (seed / 0x7fffffff - 0.5) * 0.2;
  };
  const infos: Bytes[] = [];
  const contents: Bytes[] = [];
  let position = 0;
  for (const [name, ...sizes] of weights) {
    infos.push(string(name), uint32(sizes.length), ...sizes.map(uint64), uint32(0));
    infos.push(uint64(position));
    const length = sizes.reduce((product, size) => product * size);
    const values = Float32Array.from({ length }, sizes.length === 1 ? () => 1 : random);
    const content = padded(new Uint8Array(values.buffer));
    contents.push(content);
    position += content.length;
  }
  const counts = [uint32(3), uint64(weights.length), uint64(metadata.length)];
  const head = concatBytes(utf8Encode('GGUF'), ...counts, ...metadata, ...infos);
  return concatBytes(padded(head), ...contents);
}

/**
 * Publishes a model in the common world, and enters it: devices download models without cookies. A download that
 * begins before `holdAt` gets no further than this byte. All test files share that world: only one may publish there.
 */
export async function publishModel(model: Bytes, holdAt = 0): Promise<void> {
  enterCommonWorld();
  await apiPost(`/api/_control/model?holdAt=${holdAt}`, { 'tiny.gguf': base64Encode(model) });
}
