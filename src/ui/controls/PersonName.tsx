import type { PlatformRole } from '@/contract/users';
import { splitAroundEmoji } from '@/lib/emoji';
import { classNames } from '@/ui/classNames';

interface PersonNameProps {
  name: string;
  role: PlatformRole | null | undefined;
  className?: string;
}

/** Staff stand out, so that nobody can pass for them. */
export function PersonName({ name, role, className }: PersonNameProps) {
  if (role !== 'owner' && role !== 'admin') return <bdi className={className}>{name}</bdi>;
  return (
    <bdi className={classNames('staff-name', className)}>
      {splitAroundEmoji(name).map((part, place) =>
        // biome-ignore lint/suspicious/noArrayIndexKey: a part has nothing else to be known by
        place % 2 === 0 ? part : <span key={place}>{part}</span>,
      )}
    </bdi>
  );
}
