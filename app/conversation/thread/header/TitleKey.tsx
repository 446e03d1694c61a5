import { useNavigate } from 'react-router';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { useTranslate } from '~/i18n/runtime';

/** A thread's name. It leads to the person of a chat, and lets any other thread be renamed. */
export function TitleKey({ onRename }: { onRename: () => void }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { title, row, openSheet } = useThreadPage();
  const person = row?.contact;

  const press = () => {
    if (person?.id) return void navigate(`/people/${encodeURIComponent(person.id)}`, { state: { name: person.name } });
    onRename();
    openSheet({ name: 'rename' });
  };
  return (
    <button
      type="button"
      className="title-button"
      title={t(person?.id ? 'people.openCard' : 'thread.rename')}
      onClick={press}
    >
      {title}
    </button>
  );
}
