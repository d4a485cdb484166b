import { execFile, spawnSync } from 'node:child_process';
import { Refusal } from '../../../http.ts';
import type { World } from '../../../world.ts';

const LONGEST_RUN = 4000;
const LONGEST_RESULT = 64_000;
/** A program that a signal ended, such as the one for too much work, gives its number on top of this. */
const SIGNALS = 128;

/**
 * Neither network nor files of the machine but `/usr`, 256 MiB, two seconds of work. Pyodide and MicroPython inside
 * Node read the environment of the server: they are no isolation.
 */
const SANDBOX = [
  '--as=268435456 --cpu=2',
  'bwrap --unshare-all --die-with-parent --new-session --clearenv',
  '--ro-bind /usr /usr --symlink usr/lib /lib --symlink usr/lib64 /lib64',
  '--proc /proc --dev /dev --tmpfs /tmp --chdir /tmp',
  '/usr/bin/python3 -I -c',
].flatMap((words) => words.split(' '));

/** What the code prints itself is no part of the result. */
const PROGRAM = `
import json, sys
answer, sys.stdout = sys.stdout, sys.stderr
request = json.load(sys.stdin)
scope = {}
exec(request["code"], scope)
result = scope["main"](request["data"])
answer.write(result if isinstance(result, str) else json.dumps(result, ensure_ascii=False))
`;

let works: boolean | undefined;
const allowedByTests = new WeakSet<World>();

/** Tests do not depend on what the machine has installed, but for the one that runs real code. */
export function allowPython(world: World): void {
  allowedByTests.add(world);
}

export function hasPython(world: World): boolean {
  if (process.env.OSMIRE_TEST_SERVER === '1' && !allowedByTests.has(world)) return false;
  works ??= spawnSync('prlimit', [...SANDBOX, 'pass'], { timeout: LONGEST_RUN }).status === 0;
  return works;
}

export function runPython(code: string, value: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = {
      timeout: LONGEST_RUN,
      killSignal: 'SIGKILL',
      maxBuffer: LONGEST_RESULT,
    } as const;
    const child = execFile('prlimit', [...SANDBOX, PROGRAM], options, (error, output) => {
      if (error === null) resolve(output);
      else if (error.code === 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER') {
        reject(new Refusal(422, 'Python wrote too much text.', 'BOT_OUTPUT_TOO_LARGE'));
      } else if (error.killed || Number(error.code) > SIGNALS) {
        reject(new Refusal(422, 'Python took too long.', 'BOT_PYTHON_TIMEOUT'));
      } else reject(new Refusal(422, 'The Python step failed.', 'BOT_PYTHON_FAILED'));
    });
    // A program that ends without reading closes its end first.
    child.stdin?.on('error', () => undefined);
    child.stdin?.end(JSON.stringify({ code, data: { value } }));
  });
}
