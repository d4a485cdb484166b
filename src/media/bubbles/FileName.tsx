import './media.css';
import { textDirection } from '@/lib/texts';

/**
 * On one line. A name too long loses its middle, in its own direction: what "photo.jpg      .exe" does when it is opened
 * is said by its end.
 */
export function FileName({ name }: { name: string }) {
  const [ending = ''] = /\.[a-z0-9]{1,10}$/i.exec(name) ?? [];
  return (
    <b className="file-name">
      <span dir={textDirection(name)}>
        <span>{name.slice(0, name.length - ending.length)}</span>
        {ending}
      </span>
    </b>
  );
}
