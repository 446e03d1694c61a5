/*
 * Draws the chip for the page that a new chat is about, with a button that attaches or detaches
 * its screenshot and a key that takes the page away. It keeps no state: what it shows comes from
 * `usePageAbout`, and clicks go back to the functions of the same object.
 */
import { Camera, X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { pageContextTitle } from '~/shell/ask/pageInView';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import type { PageAbout } from './usePageAbout';

/** Names the page that the new chat is about, and offers its screenshot. */
export function AboutChip({ about }: { about: PageAbout }) {
  const t = useTranslate();
  const { context, hasShot, attached, busy, note } = about;
  // `remove` clears the context, so the chip goes, and with it the note below it, which reports
  // both progress and failure.
  if (!context) return null;
  const what = pageContextTitle(context);
  return (
    <>
      <div className="about-chip" data-testid="about-chip" title={what}>
        <span>{t('ask.about', { what })}</span>
        {hasShot && (
          <Button
            className={classNames('pill', attached && 'on')}
            data-testid="about-shot"
            title={t('ask.shotTitle')}
            aria-pressed={attached}
            waits={busy}
            onClick={about.attachPageShot}
          >
            <Camera size="1.1em" aria-hidden /> {t('ask.shot')}
          </Button>
        )}
        <Key look="icon" data-testid="about-remove" aria-label={t('ask.remove')} onClick={about.remove}>
          <X size="1em" aria-hidden />
        </Key>
      </div>
      {note && (
        <Note failed={note.failed} testId="about-shot-note">
          {note.text}
        </Note>
      )}
    </>
  );
}
