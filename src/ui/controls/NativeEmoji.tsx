import { classNames } from '@/ui/classNames';
import './nativeEmoji.css';

interface NativeEmojiProps {
  char: string;
  className?: string;
}

/** One emoji as the device draws it, whatever the direction of the text around it. */
export function NativeEmoji({ char, className }: NativeEmojiProps) {
  return (
    <span className={classNames('native-emoji', className)} role="img" aria-label={char}>
      {char}
    </span>
  );
}
