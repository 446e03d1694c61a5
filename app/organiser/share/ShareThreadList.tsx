/*
 * Lets the user find and pick one thread. `usePickList` supplies the rows, the load state and what
 * the search bar needs, while this component only draws them and hands the tapped entry to
 * `onPick`.
 */
import { isLocalChat } from '~/core/model/ids';
import type { SessionRow } from '~/core/model/sessionRow';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { useTranslate } from '~/i18n/runtime';
import { ThreadPickBar } from '~/sessions/sheets/ThreadPickBar';
import { usePickList } from '~/sessions/sheets/usePickList';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';

/**
 * A row must pass both checks: a sealed session is left out even if it isn't a local chat.
 */
const hasComposer = ({ session, sealed }: SessionRow) => !sealed && !isLocalChat(session);

/** The threads that something can be shared into. */
export function ShareThreadList({ onPick }: { onPick: (thread: PickEntry) => void }) {
  const t = useTranslate();
  // `showMore` doubles as the sign that there is more: without it, the key below the list isn't
  // drawn.
  const { shown, filter, showMore, load, bar } = usePickList(hasComposer);
  return (
    <>
      <ThreadPickBar placeholder={t('share.findThread')} {...bar} />
      <LoadState of={load} empty={shown.length === 0 && t('threads.emptyNone')} typed={bar.query} filtered={filter} />
      <List testId="share-threads">
        {shown.map((thread) => (
          <ListRow key={thread.session} label={thread.title} hint={thread.detail} onClick={() => onPick(thread)} />
        ))}
      </List>
      {showMore && (
        <Key look="link" onClick={showMore}>
          {t('threads.showMore')}
        </Key>
      )}
    </>
  );
}
