/*
 * Encodes a text as a QR code and draws it as one SVG path over a white ground. The view box
 * counts modules, so `size` only scales the picture and needs no new encoding.
 */
import { type ComponentProps, useMemo } from 'react';
import { encode } from 'uqr';
import { translate, useLanguage } from '@/i18n/translate';

interface QrCodeProps extends Omit<ComponentProps<'svg'>, 'children' | 'values'> {
  value: string;
  size?: number;
  level?: 'L' | 'M' | 'Q' | 'H';
}

export function QrCode({ value, size = 200, level = 'M', ...rest }: QrCodeProps) {
  useLanguage();
  const { modules, path } = useMemo(() => {
    const code = encode(value, { ecc: level, border: 2 });
    // Each dark module becomes a closed unit square: column 3 in row 2 gives `M3 2h1v1h-1z`.
    const squares = code.data.flatMap((row, y) =>
      row.flatMap((isDark, x) => (isDark ? [`M${x} ${y}h1v1h-1z`] : [])),
    );
    return { modules: code.size, path: squares.join('') };
  }, [value, level]);
  return (
    <svg
      role="img"
      aria-label={translate('QR code')}
      width={size}
      height={size}
      viewBox={`0 0 ${modules} ${modules}`}
      shapeRendering="crispEdges"
      {...rest}
    >
      <path fill="#ffffff" d={`M0 0h${modules}v${modules}H0z`} />
      <path fill="#0b0b10" d={path} />
    </svg>
  );
}
