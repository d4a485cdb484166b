import { classNames } from '@/ui/classNames';
import { useInSight } from '@/ui/controls/useInSight';

interface FormErrorProps {
  /** Nothing stands there while it is empty. */
  error: string | null;
  className?: string;
}

/** Why something was not done. Enter sends a form from any of its fields, and this may stand below the keyboard. */
export function FormError({ error, className }: FormErrorProps) {
  const alert = useInSight<HTMLParagraphElement>(error);
  if (!error) return null;
  return (
    <p ref={alert} role="alert" className={classNames('text-danger', className)}>
      {error}
    </p>
  );
}
