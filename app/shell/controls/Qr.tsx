import { encode } from 'uqr';
import './qr.css';

/** The side of one module, and the margin round all of them. */
const unit = 4;

function drawing(text: string) {
  const { data, size } = encode([...new TextEncoder().encode(text)], { ecc: 'M', border: 0 });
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

/** A text as a QR code that another phone's camera reads. It is as wide as its box. */
export function Qr({ text, label, className = 'device-qr' }: QrProps) {
  const { path, side } = drawing(text);
  return (
    <div className={className} role="img" aria-label={label} data-qr={text}>
      <svg viewBox={`0 0 ${side} ${side}`} shapeRendering="crispEdges" aria-hidden="true">
        <path d={path} />
      </svg>
    </div>
  );
}
