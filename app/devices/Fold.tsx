import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { RowText } from '~/shell/ui/rows/RowText';
import './fold.css';

/** A row that opens to show more. */
export const Fold = ({ title, children }: { title: string; children: ReactNode }) => (
  <details className="ui-row devices-fold">
    <summary className="ui-row-main">
      <RowText label={title} />
      <ChevronDown className="ui-row-chevron" aria-hidden />
    </summary>
    {children}
  </details>
);
