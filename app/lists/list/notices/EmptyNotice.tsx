/*
 * Draws the line that stands in for the rows of an empty list. The mode of the view decides which
 * settings are reset, which defaults they get and how the key is set into the sentence.
 */
import { useTranslate } from '~/i18n/runtime';
import { type ListMode, type ListView, listSettings } from '~/lists/model/listView';
import { defaultThreadFilter } from '~/lists/model/threadFilter';
import { emptyText } from '~/lists/model/viewLabels';
import { defaultChatsView } from '~/sessions/chats/chatsView';
import { Key } from '~/shell/ui/Key';

/**
 * The Record type asks for an entry for each mode, so a new mode does not compile until its
 * defaults are given here. For messages just show, net and tag are passed on, and the order is not
 * among them.
 */
const everything: Record<ListMode, Partial<ListView>> = {
  threads: defaultThreadFilter,
  chats: defaultChatsView,
  messages: { show: 'all', net: null, tag: null },
};

/** Says that the filters leave no row, and offers to drop them. */
export function EmptyNotice({ view }: { view: ListView }) {
  const t = useTranslate();
  const { mode } = view;
  const text = emptyText(view, t);
  function showEverything() {
    listSettings[mode].query.set('');
    listSettings[mode].change(everything[mode]);
  }
  const link = (
    <Key look="link" onClick={showEverything}>
      {t(mode === 'threads' ? 'threads.showAllButton' : 'messages.showEverything')}
    </Key>
  );
  return (
    <p className="list-empty" role="status">
      {mode === 'threads' ? (
        t.rich('threads.emptyLine', { text, showAll: link })
      ) : (
        <>
          {text} {link}
        </>
      )}
    </p>
  );
}
