import { ArrowLeft } from 'lucide-react';
import { flushSync } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import type { Load } from '~/lib/async/useLoad';
import { revealOpened } from '~/lib/dom/layout';
import { focusInSight } from '~/shell/focus/trackFocus';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { lastPageOf, type Paged, withPage } from './pages';
import './listKeys.css';

/** Stands above what has opened in place of a list, and leads back to the list. */
export function ListBackKey({ label, testId, onBack }: { label: string; testId: string; onBack: () => void }) {
  useInnerPage(onBack);
  return (
    <Key ref={revealOpened} look="quiet" className="list-back" data-testid={testId} onClick={() => onBack()}>
      <ArrowLeft size="1.1em" aria-hidden /> {label}
    </Key>
  );
}

interface LoadMoreKeyProps<Page> {
  /** The pages so far, as one. */
  load: Load<Page>;
  fetchPage: (page: number) => Promise<Page>;
  append: (shown: Page, next: Page) => Page;
  testId: string;
}

/** Adds a catalogue's next page to those that show, while it has one. */
export function LoadMoreKey<Page extends Paged>(props: LoadMoreKeyProps<Page>) {
  const { load, fetchPage, append, testId } = props;
  const t = useTranslate();
  const action = useAction({ quiet: true });
  // After a failure the rows may be those of an earlier search.
  if (!load.data?.more || load.error) return null;
  const number = lastPageOf(load.data) + 1;
  const loadMore = async (key: HTMLElement) => {
    const next = await fetchPage(number);
    const list = key.parentElement;
    const findRows = () => [...(list?.querySelectorAll<HTMLElement>('.media-row') ?? [])];
    const shownRows = new Set(findRows());
    const hasFocus = key.matches(':focus-visible');
    flushSync(() => load.setData((shown) => withPage(shown, next, number, append)));
    // The new rows have pushed the key out of sight. A remote and Tab go on from the first of them.
    const first = findRows().find((row) => !shownRows.has(row));
    if (hasFocus && first) focusInSight(first);
  };
  return (
    <>
      <ActionNote of={action} />
      <Key
        data-testid={testId}
        waits={action.busy || load.loading}
        onClick={({ currentTarget }) => action.run('more', () => loadMore(currentTarget))}
      >
        {t(action.busy ? 'common.loading' : 'media.watchLoadMore')}
      </Key>
    </>
  );
}
