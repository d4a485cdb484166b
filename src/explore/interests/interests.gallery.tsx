import './exploreConsent.css';
import { useState } from 'react';
import { useExploreLabels } from '@/explore/labels';
import { useLanguage } from '@/i18n/translate';
import { AnalysisStatus } from './AnalysisStatus';
import { InterestPicker } from './InterestPicker';

const own = { en: 'Old maps', fa: 'نقشه‌های قدیمی' };

/** Interests while they are chosen, while the device looks for them, and once it has found some. */
export default function InterestsSample() {
  const { labels } = useExploreLabels();
  const topics = ['food', 'energy', own[useLanguage()]];
  const [picked, setPicked] = useState(topics);
  const [found, setFound] = useState(topics);
  return (
    <main className="interests p-4">
      <h1>{labels.consentTitle}</h1>
      <h2>{labels.manual}</h2>
      <InterestPicker selection={picked} onChange={setPicked} isFound={false} />
      <h2>{labels.local}</h2>
      <AnalysisStatus
        progress={{ userId: 1, status: 'running', done: 7, total: 24, topics }}
        onContinueInBackground={() => undefined}
      />
      <InterestPicker selection={found} onChange={setFound} isFound />
    </main>
  );
}
