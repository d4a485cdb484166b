import { execFileSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

// The shell without windows starts faster; where it is missing, the whole browser serves as well.
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome',
];

function onPath(): string | null {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      try {
        accessSync(join(folder, name), constants.X_OK);
        return join(folder, name);
      } catch {
        // Not here.
      }
    }
  }
  return null;
}

function installOnDebian(): void {
  const run = (...args: string[]) => execFileSync('apt-get', args, { stdio: 'inherit' });
  run('update');
  // Without a font for them, an emoji of several signs is drawn as several.
  const fonts = ['fonts-noto-core', 'fonts-noto-color-emoji'];
  run('install', '-y', '--no-install-recommends', 'chromium-headless-shell', ...fonts);
}

/** The browser that the tests drive: the setting CHROMIUM, else one on PATH, else Debian's package. */
export function findChromium(): string {
  const found = process.env.CHROMIUM || onPath();
  if (found) return found;
  if (process.platform === 'linux' && process.getuid?.() === 0) {
    try {
      installOnDebian();
    } catch {
      // Told below.
    }
    const installed = onPath();
    if (installed !== null) return installed;
  }
  throw new Error(
    'The tests need Chromium. Install it, or set CHROMIUM to the path of its executable.',
  );
}
