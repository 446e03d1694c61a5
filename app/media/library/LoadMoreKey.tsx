import { useTranslate } from '~/i18n/runtime';
import type { Action } from '~/lib/async/useAction';
import type { Load } from '~/lib/async/useLoad';
import { Key } from '~/shell/ui/Key';

interface LoadMoreKeyProps<Page> {
  /** The pages so far, as one. */
  load: Load<Page>;
  /** Runs the request, and keeps its error. The key is off while it runs anything. */
  action: Action;
  fetchPage: (page: number) => Promise<Page>;
  append: (shown: Page, next: Page) => Page;
  testId: string;
}

/** Adds a catalogue's next page to those that show, while it has one. */
export function LoadMoreKey<Page extends { page: number; more: boolean }>(props: LoadMoreKeyProps<Page>) {
  const { load, action, fetchPage, append, testId } = props;
  const t = useTranslate();
  if (!load.data?.more) return null;
  const lastPage = load.data.page || 1;
  const loadMore = async () => {
    const next = await fetchPage(lastPage + 1);
    load.setData((shown) => append(shown, next));
  };
  return (
    <Key data-testid={testId} disabled={action.busy || load.loading} onClick={() => action.run('more', loadMore)}>
      {t(action.running === 'more' ? 'common.loading' : 'media.watchLoadMore')}
    </Key>
  );
}
