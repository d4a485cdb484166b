/*
 * Starts the page: loads styles and features for their side effects, sets the document language,
 * then boots into the root element.
 */
import '@/lib/olderBrowsers';
import '@/appearance/styles.css';
import '@/app/features';
import { applyDocumentLanguage } from '@/i18n/translate';
import { watchNativeThemeColor } from '@/page/android/nativeThemeColor';
import { bootApp } from './boot';

applyDocumentLanguage();
watchNativeThemeColor();
const root = document.getElementById('root');
if (root === null) throw new Error('Root element #root not found');
void bootApp(root);
