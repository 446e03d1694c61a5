import { encode } from 'uqr';
import './qr.css';

/** The side of one module, and the margin round all of them. */
const unit = 4;

/** The most bytes that a code of this strength holds. */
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
  /** What the picture is called by a screen reader. */
  label: string;
  className?: string;
}

/** A text as a QR code that another phone's camera reads, as wide as its box. One that is too long has no picture. */
export function Qr({ text, label, className = 'device-qr' }: QrProps) {
  const drawn = drawing(text);
  if (!drawn) return null;
  const { path, side } = drawn;
  return (
    <div className={className} role="img" aria-label={label} data-qr={text}>
      <svg viewBox={`0 0 ${side} ${side}`} shapeRendering="crispEdges" aria-hidden="true">
        <path d={path} />
      </svg>
    </div>
  );
}
