/*
 * Sets the document's language before booting the app into #root, and throws if that element is
 * missing.
 */
import '@/appearance/styles.css';
import { applyDocumentLanguage } from '@/i18n/translate';
import { bootApp } from './boot';

applyDocumentLanguage();
const root = document.getElementById('root');
if (root === null) throw new Error('Root element #root not found');
void bootApp(root);
