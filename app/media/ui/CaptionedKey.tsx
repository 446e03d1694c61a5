import type { ReactNode } from 'react';
import './captionedKey.css';

/** Puts a short caption under a key, whose own label says the same to a screen reader. */
export function CaptionedKey({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <div className="captioned-key">
      {children}
      <span className="key-caption" aria-hidden>
        {caption}
      </span>
    </div>
  );
}
