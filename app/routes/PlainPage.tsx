import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { useTranslate } from '~/i18n/runtime';

/** A page that has only something to say, and a way home. */
export function PlainPage({ title, children }: { title?: string; children: ReactNode }) {
  const t = useTranslate();
  return (
    <>
      <header className="bar">
        <Link className="icon back" to="/" title={t('common.back')} aria-label={t('common.back')}>
          <ArrowLeft size="1.25em" aria-hidden />
        </Link>
        <h1>{title}</h1>
      </header>
      <main className="page-note">{children}</main>
    </>
  );
}
