/*
 * Draws a four-colour mark as inline SVG, scaled by one `size` for both sides. The paths use a
 * 48-unit grid, so the default of 24 draws them at half scale.
 */
import type { ComponentProps } from 'react';

export interface GoogleIconProps extends ComponentProps<'svg'> {
  size?: number;
}

/** The sign-in provider asks for its own colours, so this mark ignores the text colour. */
export function GoogleIcon({ size = 24, ...rest }: GoogleIconProps) {
  // The remaining props come last, so a `width`, `viewBox` or `aria-hidden` from the caller
  // replaces the value set here.
  return (
    <svg width={size} height={size} viewBox="0 0 48 48" aria-hidden="true" {...rest}>
      <path
        fill="#4285f4"
        d="M45.1 24.5c0-1.6-.1-3.1-.4-4.5H24v8.5h11.8a10 10 0 0 1-4.4 6.6v5.5h7.1c4.2-3.8 6.6-9.5 6.6-16.100z"
      />
      <path
        fill="#34a853"
        d="M24 46c5.9 0 10.9-2 14.5-5.400l-7.1-5.500a13.2 13.2 0 0 1-19.7-6.900H4.400v5.700A22 22 0 0 0 24 46z"
      />
      <path
        fill="#fbbc05"
        d="M11.7 28.200a13.2 13.2 0 0 1 0-8.400v-5.700H4.400a22 22 0 0 0 0 19.800z"
      />
      <path
        fill="#ea4335"
        d="M24 10.800c3.2 0 6.1 1.1 8.4 3.300l6.3-6.300A22 22 0 0 0 4.4 14.100l7.3 5.700A13.1 13.1 0 0 1 24 10.800z"
      />
    </svg>
  );
}
