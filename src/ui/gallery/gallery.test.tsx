import './gallery.css';
import axe from 'axe-core';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { applyTheme } from '@/appearance/applyTheme';
import { useThemeStore } from '@/appearance/themeStore';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { ControlsView } from './ControlsView';
import { ConversationView } from './ConversationView';
import { SignInView } from './SignInView';

const settings = [
  ['en', 'light'],
  ['fa', 'dark'],
  ['fa', 'amoled'],
] as const;

test.each([
  ['controls', ControlsView],
  ['conversation', ConversationView],
  ['sign-in', SignInView],
])('everyone can use the %s', { timeout: 60_000 }, async (_, View) => {
  vi.spyOn(console, 'error').mockReturnValue();
  await loadPersian();
  document.documentElement.dataset.motion = 'off';
  await render(
    <MemoryRouter>
      <View />
    </MemoryRouter>,
  );
  for (const [language, mode] of settings) {
    setLanguage(language);
    // Axe cannot see through glass; the contrast of texts on glass has a test of its own.
    applyTheme({ ...useThemeStore.getState(), mode, glass: false, aurora: false });
    await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
    const { violations } = await axe.run(document.body);
    expect(
      violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`)),
      `${language} ${mode}`,
    ).toEqual([]);
  }
});
