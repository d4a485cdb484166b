type Change = (body: never) => unknown;

const send = window.fetch.bind(window);
const lies = new Map<string, Change>();
const held = new Map<string, Promise<void>>();
const watched = new Map<string, string[]>();
let requests = 0;
/** Method and path of every request that this page makes. */
export const requestLog: string[] = [];

window.fetch = async (input, init) => {
  requests += 1;
  const { pathname } = new URL(String(input), location.href);
  requestLog.push(`${init?.method ?? 'GET'} ${pathname}`);
  for (const [end, bodies] of watched) if (pathname.endsWith(end)) bodies.push(String(init?.body));
  try {
    for (const [path, released] of held) if (pathname.startsWith(path)) await released;
    const response = await send(input, init);
    const change = lies.size > 0 ? lies.get(new URL(response.url).pathname) : undefined;
    if (change === undefined || !response.ok) return response;
    return Response.json(change((await response.json()) as never));
  } finally {
    requests -= 1;
  }
};

/** What leaves the device from here on in requests whose path ends so. */
export function watchBodies(end: string): readonly string[] {
  const bodies: string[] = [];
  watched.set(end, bodies);
  return bodies;
}

/** From here on the server gives changed answers under this path; without `change`, honest ones again. */
export function serve<Body>(path: string, change?: (body: Body) => unknown): void {
  if (change === undefined) lies.delete(path);
  else lies.set(path, change as Change);
}

/** Keeps requests whose path begins so from leaving, until the function that it gives is called. */
export function holdRequests(path: string): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  held.set(path, released);
  return () => {
    held.delete(path);
    release();
  };
}

/** What people have begun in the background must not go on in the name of the next one. */
export async function whenQuiet(): Promise<void> {
  for (let quiet = 0; quiet < 3; quiet = requests === 0 ? quiet + 1 : 0) {
    await new Promise((resolve) => setTimeout(resolve, 4));
  }
}

/** Does `work` for people to whom half a minute is over in a moment. */
export async function withoutPatience(work: () => Promise<unknown>): Promise<void> {
  const wait = window.setTimeout;
  const hurry = (run: TimerHandler, ms = 0) => wait(run, ms < 30_000 ? ms : 300);
  window.setTimeout = hurry as typeof wait;
  try {
    await work();
  } finally {
    window.setTimeout = wait;
  }
}
