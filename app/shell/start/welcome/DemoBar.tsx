/*
 * Shows a bar with a link to the pairing page and marks the root element with a class for as long
 * as it is mounted.
 */
import { useLayoutEffect } from 'react';
import { useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import './DemoBar.css';

/** Says that the threads are made up, and leads to the user's own. */
export function DemoBar() {
  const t = useTranslate();
  const navigate = useNavigate();
  // A layout effect sets the class before the browser paints, so the page does not first appear
  // without it.
  useLayoutEffect(() => {
    const { classList } = document.documentElement;
    classList.add('in-demo');
    return () => classList.remove('in-demo');
  }, []);
  return (
    <aside className="demo-bar">
      <span>{t('welcome.demoBar')}</span>
      <Key look="link" onClick={() => navigate('/pairing')}>
        {t('welcome.demoConnect')}
      </Key>
    </aside>
  );
}
