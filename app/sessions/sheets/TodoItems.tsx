import { Plus } from 'lucide-react';
import { toServer } from '~/core/api/call';
import { fetchOrgTodos, isOrgHeading, type OrgHeading } from '~/core/api/organiser/org';
import { threadServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { LoadState } from '~/shell/ui/feedback/LoadState';

const typingPauseMs = 250;

interface TodoItemsProps {
  /** The thread that is linked. Its server is the one that keeps the link. */
  session: string;
  query: string;
  /** The thread's title, which names a new to-do while nothing is typed. */
  title: string;
  onPick?: (todo: OrgHeading) => void;
  onNew?: (title: string) => void;
}

/** The link sheet's menu items for a new to-do and for those that match the query. */
export function TodoItems({ session, query, title, onPick, onNew }: TodoItemsProps) {
  const t = useTranslate();
  const server = toServer(threadServer(session));
  const found = useLoad([query], (signal) => fetchOrgTodos(query, { signal, ...server }), {
    debounceMs: query ? typingPauseMs : 0,
    keepPrevious: true,
  });
  const todos = found.data?.items.filter(isOrgHeading);
  const newTitle = query.trim() || title;
  return (
    <>
      {onNew && (
        <MenuItem onClick={() => onNew(newTitle)}>
          <Plus size="1.1em" aria-hidden />
          {t('thread.newTodo', { title: newTitle })}
        </MenuItem>
      )}
      {found.error && <LoadState of={found} />}
      {todos?.map((todo) => (
        <MenuItem key={`${todo.path}:${todo.at}`} onClick={() => onPick?.(todo)}>
          <span className="choice-text">{todo.title}</span> <OrgStateBadge state={todo.state} />
        </MenuItem>
      ))}
      {todos?.length === 0 && <p className="link-none hint">{t('thread.noTodoByName')}</p>}
    </>
  );
}
