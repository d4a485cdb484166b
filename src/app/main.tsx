import { createRoot } from 'react-dom/client';
import { applyDocumentLanguage } from '@/i18n/translate';

applyDocumentLanguage();
const root = document.getElementById('root');
if (root === null) throw new Error('Root element #root not found');
createRoot(root).render(<main>Osmire</main>);
