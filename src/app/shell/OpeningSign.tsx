import { useEffect, useState } from 'react';
import { useOpeningStore } from '@/calls/callScreens';
import { translate, useLanguage } from '@/i18n/translate';
import { Spinner } from '@/ui/controls/Spinner';

/** Code that is there already comes within this time. */
const UNNOTICED_MS = 100;

/** A call or room was asked for and is on its way. */
export function OpeningSign() {
  useLanguage();
  const isOpening = useOpeningStore(({ count }) => count > 0);
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setShown(isOpening), isOpening ? UNNOTICED_MS : 0);
    return () => clearTimeout(timer);
  }, [isOpening]);
  if (!isOpening || !isShown) return null;
  return (
    <p role="status" className="toast min-h-9 gap-2 rounded-full px-4 py-1 font-medium text-sm">
      <Spinner size={14} />
      {translate('Opening…')}
    </p>
  );
}
