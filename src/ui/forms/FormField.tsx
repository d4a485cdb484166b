/*
 * Lays out a caption, a control and one line of detail, and links them for screen readers. A
 * single control is cloned with an id, a description and its validity; other children are rendered
 * untouched under a plain caption, and have to bring their own names.
 */
import {
  type AriaAttributes,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useId,
} from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { classNames } from '@/ui/classNames';

interface FormFieldProps {
  label: ReactNode;
  /**
   * Wins over the id that the control brings along.
   */
  htmlFor?: string;
  hint?: ReactNode;
  error?: ReactNode;
  required?: boolean;
  /** One control, which gets its id, its description and its validity from here. */
  children: ReactNode;
  className?: string;
}

interface ControlProps extends AriaAttributes {
  id?: string;
  required?: boolean;
}

/**
 * A component passes as well as a native field, so it has to hand the id and the ARIA properties
 * on to its own field. Several children are an array and no element, so they do not pass.
 */
function isControl(child: ReactNode): child is ReactElement<ControlProps> {
  if (!isValidElement(child)) return false;
  if (typeof child.type === 'string') return /^(input|textarea|select)$/.test(child.type);
  // A fragment's type is a symbol; it takes no properties.
  return typeof child.type !== 'symbol';
}

export function FormField({
  label,
  htmlFor,
  hint,
  error,
  required = false,
  children,
  className,
}: FormFieldProps) {
  const ownId = useId();
  const isSimple = useEasyModeStore((state) => state.enabled);
  const control = isControl(children) ? children : null;
  const id = htmlFor ?? control?.props.id ?? ownId;
  // An error takes the place of the hint. Easy mode leaves out hints, but never errors.
  const detail = error || (isSimple ? null : hint);
  // With the id `email` this is `email-detail`. It is added after a description that the control
  // already has, so both are read.
  const detailId = detail ? `${id}-detail` : undefined;
  const caption = (
    <>
      {label}
      {required && (
        <span aria-hidden="true" className="text-danger">
          {' *'}
        </span>
      )}
    </>
  );

  return (
    <div className={classNames('form-field', className)}>
      {control ? (
        <label htmlFor={id} className="form-label">
          {caption}
        </label>
      ) : (
        <span className="form-label">{caption}</span>
      )}
      {control
        ? cloneElement(control, {
            id,
            'aria-describedby':
              [control.props['aria-describedby'], detailId].filter(Boolean).join(' ') || undefined,
            'aria-invalid': error ? true : control.props['aria-invalid'],
            required: required || control.props.required,
          })
        : children}
      {detail && (
        <p id={detailId} role={error ? 'alert' : undefined} className="form-detail">
          {detail}
        </p>
      )}
    </div>
  );
}
