import { useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import './feedback.css';

/** Stands in place of what only a real server has. */
export function NotInDemo() {
  const t = useTranslate();
  const navigate = useNavigate();
  return (
    <div className="load-state" role="status">
      <p>{t('welcome.notInDemo')}</p>
      <Key onClick={() => navigate('/pairing')}>{t('welcome.demoConnect')}</Key>
    </div>
  );
}
