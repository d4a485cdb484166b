/*
 * Lays out an icon, a title and a subtitle for files that are not shown themselves; the title goes
 * through `FileName`, so a long one keeps its ending.
 */
import type { ReactNode } from 'react';
import type { IconComponent } from '@/ui/icons';
import { FileName } from './FileName';

interface FileRowProps {
  icon: IconComponent;
  title: string;
  subtitle: ReactNode;
}

/** A square icon beside a name and a small line. */
export function FileRow({ icon: Icon, title, subtitle }: FileRowProps) {
  return (
    <span className="file-row">
      <span className="file-tile">
        <Icon size={22} />
      </span>
      <span className="file-text">
        <FileName name={title} />
        <small>{subtitle}</small>
      </span>
    </span>
  );
}
