/*
 * Shows one view at a time above a floating bar that switches views and changes the appearance
 * settings. The views are gathered in a map when the module loads, two fixed ones first and then
 * the samples found by the glob. The query picks the first view, after that the state does, and
 * `bare` in the query leaves the bar out. Settings writes straight to the appearance stores, so a
 * change there reaches whichever view is on the screen.
 */
import { type ComponentType, useState } from 'react';
import { backgroundPresets } from '@/appearance/backgrounds';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { usePerfStore } from '@/appearance/perfStore';
import { type ThemeMode, useThemeStore } from '@/appearance/themeStore';
import { setLanguage, useLanguage } from '@/i18n/translate';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { ControlsView } from './ControlsView';
import { ConversationView } from './ConversationView';

/** A feature shows what it has in a `<name>.gallery.tsx` beside it. */
const samples = import.meta.glob<ComponentType>('/src/**/*.gallery.tsx', {
  eager: true,
  import: 'default',
});
/**
 * The name is the file without its folders and ending: `/src/ui/chat/Bubble.gallery.tsx` becomes
 * `Bubble`. Names must differ across folders, since a later entry replaces an earlier one of the
 * same name. The bar shows its buttons in the order of this map.
 */
const views = new Map<string, ComponentType>([
  ['controls', ControlsView],
  ['conversation', ConversationView],
  ...Object.entries(samples).map(([file, View]): [string, ComponentType] => [
    file.replace(/^.*\/|\.gallery\.tsx$/g, ''),
    View,
  ]),
]);

const modes: ThemeMode[] = ['light', 'dark', 'amoled'];

/**
 * The stores are read whole, without a selector, so the pressed states follow a change made from
 * elsewhere too.
 */
function Settings() {
  const language = useLanguage();
  const theme = useThemeStore();
  const perf = usePerfStore();
  const easy = useEasyModeStore();
  // Each entry is the label, whether it is pressed, and what a click does. The label is also the
  // React key and must be unique here.
  const toggles: [string, boolean, () => void][] = [
    ['فارسی', language === 'fa', () => setLanguage(language === 'fa' ? 'en' : 'fa')],
    ['Glass', theme.glass, () => theme.setGlass(!theme.glass)],
    ['Aurora', theme.aurora, () => theme.setAurora(!theme.aurora)],
    ['Tint', theme.accentSync, () => theme.setAccentSync(!theme.accentSync)],
    [
      'Compact',
      theme.density === 'compact',
      () => theme.setDensity(theme.density === 'compact' ? 'cozy' : 'compact'),
    ],
    ['Motion', perf.motion, () => perf.setMotion(!perf.motion)],
    ['Simple Mode', easy.enabled, easy.toggle],
  ];
  return (
    <>
      {modes.map((mode) => (
        <button
          key={mode}
          type="button"
          className="chip"
          aria-pressed={theme.mode === mode}
          onClick={() => theme.setMode(mode)}
        >
          {mode}
        </button>
      ))}
      {toggles.map(([name, isOn, toggle]) => (
        <button key={name} type="button" className="chip" aria-pressed={isOn} onClick={toggle}>
          {name}
        </button>
      ))}
      {backgroundPresets.map(({ id, name, swatch }) => (
        <button
          key={id}
          type="button"
          aria-label={name}
          className="size-6 rounded-full"
          style={{ background: swatch }}
          onClick={() => theme.setBackground(id)}
        />
      ))}
    </>
  );
}

/** How the kit is reviewed: every control in every state, and samples of whole screens. */
export function Gallery() {
  const query = new URLSearchParams(location.search);
  // The query counts for the first render only. A click changes the state and not the address, so
  // a reload goes back to the view in the address.
  const [view, setView] = useState(query.get('view') ?? 'controls');
  // An unknown name, as in `?view=nope`, shows the controls, and then no button is marked as
  // current, because `view` keeps the unknown name.
  const View = views.get(view) ?? ControlsView;
  return (
    <>
      <View />
      {!query.has('bare') && (
        <div className="glass fixed inset-x-2 bottom-2 z-90 flex items-center gap-1 overflow-x-auto p-1.5">
          {[...views.keys()].map((name) => (
            <button
              key={name}
              type="button"
              className="chip"
              aria-current={view === name || undefined}
              onClick={() => setView(name)}
            >
              {name}
            </button>
          ))}
          <span className="mx-2 h-5 border-s" />
          <Settings />
        </div>
      )}
      <ToastStack />
    </>
  );
}
