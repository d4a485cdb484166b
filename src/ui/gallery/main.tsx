/*
 * Starts the gallery page. The settings from the address go into the stores first, so that what is
 * installed after them, and the first render, already find these values.
 */
import './gallery.css';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { watchTheme } from '@/appearance/applyTheme';
import { applyEasyModeAttribute } from '@/appearance/easyModeStore';
import { watchPerf } from '@/appearance/perfStore';
import { applyDocumentLanguage, loadPersian, setLanguage } from '@/i18n/translate';
import { installBackNavigation } from '@/page/backNavigation';
import { installViewportTracker } from '@/page/viewport';
import { Gallery } from './Gallery';
import { adoptSettings } from './settings';

adoptSettings(new URLSearchParams(location.search));
applyDocumentLanguage();
installViewportTracker();
installBackNavigation();
applyEasyModeAttribute();
watchTheme();
watchPerf();

const language = new URLSearchParams(location.search).get('language');
// Without the parameter the language stays as it is. Any value but `fa` means English, so
// `?language=de` gives `en`.
if (language) setLanguage(language === 'fa' ? 'fa' : 'en');
// Rendering waits for this, so no view is drawn before the Persian texts are loaded.
await loadPersian();

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <BrowserRouter>
      <Gallery />
    </BrowserRouter>,
  );
}
