import { firstCharacters, nameHue, nameSign } from '@/ui/format';

/** The first letters of the first two words. */
function lettersOf(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2);
  return nameSign(words.map((word) => firstCharacters(word, 1)).join('')) || 'O';
}

interface BoardAvatarProps {
  name: string;
  small?: boolean;
}

/** Somebody on a board, of whom it knows no more than the name. */
export function BoardAvatar({ name, small = false }: BoardAvatarProps) {
  const hue = nameHue(name);
  const size = small ? 22 : 30;
  return (
    <span
      role="img"
      aria-label={name}
      title={name}
      className="avatar"
      style={{ width: size, height: size }}
    >
      <span
        className="avatar-initials"
        data-initials={lettersOf(name)}
        style={{
          fontSize: small ? 11 : 12,
          backgroundImage: `linear-gradient(135deg, hsl(${hue} 72% 58%), hsl(${(hue + 38) % 360} 70% 46%))`,
        }}
      />
    </span>
  );
}
