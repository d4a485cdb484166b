import axe from 'axe-core';
import { applyTheme } from '@/appearance/applyTheme';
import { useThemeStore } from '@/appearance/themeStore';
import { loadPersian, setLanguage } from '@/i18n/translate';

// Only colours differ between the palettes.
const everything = {
  rules: {
    // The app has text sizes of its own; a page that zooms would leave its frame.
    'meta-viewport': { enabled: false },
    // What floats over a screen is no part of its regions.
    region: { enabled: false },
  },
};
const palettes = [
  ['dark', { runOnly: 'color-contrast' }],
  ['amoled', { runOnly: 'color-contrast' }],
  ['light', everything],
] as const;

/** What keeps people from using the page as it stands: in both directions, in all palettes. */
export async function findBarriers(): Promise<string[]> {
  const found = new Map<string, string[]>();
  await loadPersian();
  for (const language of ['fa', 'en'] as const) {
    for (const [mode, options] of palettes) {
      setLanguage(language);
      // Axe cannot see through glass; the contrast of texts on glass has a test of its own.
      useThemeStore.setState({ mode, glass: false, aurora: false });
      applyTheme(useThemeStore.getState());
      await new Promise(requestAnimationFrame);
      for (const animation of document.getAnimations()) {
        const isEndless =
          animation.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
        if (!isEndless) animation.finish();
      }
      const { violations } = await axe.run(options);
      for (const { id, nodes } of violations) {
        for (const { html } of nodes) {
          const barrier = `${id}: ${html}`;
          found.set(barrier, [...(found.get(barrier) ?? []), `${language} ${mode}`]);
        }
      }
    }
  }
  return [...found].map(([barrier, places]) => `${barrier} (${places.join(', ')})`);
}
