import { Plus } from 'lucide-react';
import { fetchOrgTodos, isOrgHeading, type OrgHeading } from '~/core/api/organiser/org';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { MenuItem } from '~/shell/overlay/MenuItem';

const typingPauseMs = 250;

interface TodoItemsProps {
  query: string;
  /** The thread's title, which names a new to-do while nothing is typed. */
  title: string;
  onPick?: (todo: OrgHeading) => void;
  onNew?: (title: string) => void;
}

/** The link sheet's menu items for a new to-do and for those that match the query. */
export function TodoItems({ query, title, onPick, onNew }: TodoItemsProps) {
  const t = useTranslate();
  const found = useLoad([query], (signal) => fetchOrgTodos(query, { signal }), {
    debounceMs: query ? typingPauseMs : 0,
    keepPrevious: true,
  });
  const todos = found.error ? [] : found.data?.items.filter(isOrgHeading);
  const newTitle = query.trim() || title;
  return (
    <>
      {onNew && (
        <MenuItem onClick={() => onNew(newTitle)}>
          <Plus size="1.1em" aria-hidden />
          {t('thread.newTodo', { title: newTitle })}
        </MenuItem>
      )}
      {todos?.map((todo) => (
        <MenuItem key={`${todo.path}:${todo.at}`} onClick={() => onPick?.(todo)}>
          <span className="choice-text">{todo.title}</span> <OrgStateBadge state={todo.state} />
        </MenuItem>
      ))}
      {todos?.length === 0 && <p className="link-none hint">{t('thread.noTodoByName')}</p>}
    </>
  );
}
