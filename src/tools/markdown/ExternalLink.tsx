import './inline.css';
import type { ReactNode } from 'react';

/** A link out of the app; without `href` it is plain text. */
export function ExternalLink({
  href,
  dir = 'auto',
  reachesRow = false,
  children,
}: {
  href: string | undefined;
  dir?: 'ltr' | 'auto';
  /** Whether the message around the link takes the click too. */
  reachesRow?: boolean;
  children: ReactNode;
}) {
  return (
    <a
      href={href}
      dir={dir}
      className="text-link"
      target="_blank"
      rel="noopener noreferrer"
      onClick={reachesRow ? undefined : (event) => event.stopPropagation()}
    >
      {children}
    </a>
  );
}
