type Change = (body: never) => unknown;

const send = window.fetch.bind(window);
const lies = new Map<string, Change>();
let requests = 0;
/** Method and path of every request that this page makes. */
export const requestLog: string[] = [];

window.fetch = async (input, init) => {
  requests += 1;
  requestLog.push(`${init?.method ?? 'GET'} ${new URL(String(input), location.href).pathname}`);
  try {
    const response = await send(input, init);
    const change = lies.size > 0 ? lies.get(new URL(response.url).pathname) : undefined;
    if (change === undefined || !response.ok) return response;
    return Response.json(change((await response.json()) as never));
  } finally {
    requests -= 1;
  }
};

/** From here on the server gives changed answers under this path; without `change`, honest ones again. */
export function serve<Body>(path: string, change?: (body: Body) => unknown): void {
  if (change === undefined) lies.delete(path);
  else lies.set(path, change as Change);
}

/** What people have begun in the background must not go on in the name of the next one. */
export async function whenQuiet(): Promise<void> {
  for (let quiet = 0; quiet < 3; quiet = requests === 0 ? quiet + 1 : 0) {
    await new Promise((resolve) => setTimeout(resolve, 4));
  }
}
