import { ArrowLeft } from 'lucide-react';
import { revealOpened } from '~/lib/dom/layout';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { Key } from '~/shell/ui/Key';
import './listBackKey.css';

/** Stands above what has opened in place of a list, and leads back to the list. */
export function ListBackKey({ label, testId, onBack }: { label: string; testId: string; onBack: () => void }) {
  useInnerPage(onBack);
  return (
    <Key ref={revealOpened} look="quiet" className="list-back" data-testid={testId} onClick={() => onBack()}>
      <ArrowLeft size="1.1em" aria-hidden /> {label}
    </Key>
  );
}
