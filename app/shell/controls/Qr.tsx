import { encode } from 'uqr';
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import './qr.css';

/** The size of one module, and the quiet zone around the code. */
const unit = 4;

/** The capacity in bytes at this error correction level. */
const mostBytes = 2_331;

function drawing(text: string) {
  const bytes = [...new TextEncoder().encode(text)];
  if (bytes.length > mostBytes) return null;
  const { data, size } = encode(bytes, { ecc: 'M', border: 0 });
  const dark = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? [[x, y] as const] : [])));
  const path = dark.map(([x, y]) => `M${(x + 1) * unit} ${(y + 1) * unit}h${unit}v${unit}h-${unit}z`).join('');
  return { path, side: (size + 2) * unit };
}

interface QrProps {
  text: string;
  /** The accessible name. */
  label: string;
  className?: string;
}

/** Renders a text as a QR code that fills its container's width. Says so if the text is too long. */
export function Qr({ text, label, className = 'device-qr' }: QrProps) {
  const t = useTranslate();
  const drawn = drawing(text);
  if (!drawn) return <Note failed>{t('devices.qrTooLong')}</Note>;
  const { path, side } = drawn;
  return (
    <div className={className} role="img" aria-label={label} data-qr={text}>
      <svg viewBox={`0 0 ${side} ${side}`} shapeRendering="crispEdges" aria-hidden="true">
        <path d={path} />
      </svg>
    </div>
  );
}
