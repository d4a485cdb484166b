/*
 * Renders the two fixed views and each sample in a browser, and expects `findBarriers` to return
 * an empty list. The samples come from the same glob as in Gallery, so a new one is tested without
 * a change here.
 */
import './gallery.css';
import type { ComponentType } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { findBarriers } from '@/testing/findBarriers';
import { ControlsView } from './ControlsView';
import { ConversationView } from './ConversationView';

/**
 * Eager, because `test.each` needs the components themselves when it builds its table. The keys
 * stay whole paths and appear in the test names.
 */
const samples = import.meta.glob<ComponentType>('/src/**/*.gallery.tsx', {
  eager: true,
  import: 'default',
});

test.each<[string, ComponentType]>([
  ['controls', ControlsView],
  ['conversation', ConversationView],
  ...Object.entries(samples),
])('everyone can use the %s', { timeout: 60_000 }, async (_, View) => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Set before rendering, so that the view finds it from its first frame.
  document.documentElement.dataset.motion = 'off';
  await render(
    <MemoryRouter>
      <View />
    </MemoryRouter>,
  );
  expect(await findBarriers()).toEqual([]);
});
