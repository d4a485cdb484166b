import './inline.css';
import { classNames } from '@/ui/classNames';

/** One emoji as the device draws it. */
export function NativeEmoji({ char, className }: { char: string; className?: string }) {
  return (
    <span role="img" aria-label={char} className={classNames('native-emoji', className)}>
      {char}
    </span>
  );
}
