import { isolateNumbers } from '@/ui/isolateNumbers';

interface NoticeDetailsProps {
  when?: string;
  title: string;
}

/** The title is cut at its own end, also where it is read in the other direction. */
export function NoticeDetails({ when, title }: NoticeDetailsProps) {
  return (
    <span className="notice-details" title={title}>
      {when && <span>{when}</span>}
      {when && title && <span aria-hidden="true">·</span>}
      <span dir="auto">{isolateNumbers(title)}</span>
    </span>
  );
}
