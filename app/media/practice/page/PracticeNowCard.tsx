/*
 * Shows the open page on the Now tab, in one of two cards. PracticeNowCard reads the page from the
 * store: a page with a widget gets a framed player without transport keys, and another page gets a
 * sheet whose seek line and keys drive the phone's player. Both cards end in the same row of
 * actions. Its stop pill clears the page in the store, and the subscription then renders nothing.
 */
import { ArrowUpRight, Info, Maximize2, Square } from 'lucide-react';
import type { ReactNode } from 'react';
import { openLink } from '~/core/native/links';
import { practicePlayer } from '~/core/native/sites/practicePlayer';
import { PlayerFrame } from '~/files/video/PlayerFrame';
import { useTranslate } from '~/i18n/runtime';
import { MediaArt } from '~/media/ui/MediaArt';
import { BackButton } from '~/shell/nav/back/BackButton';
import { SheetFrame } from '~/speech/sheet/frame/SheetFrame';
import { kickerText, type PageProps, PageTransportKeys, usePageSeek } from './pageTransport';
import { closePracticePage, type PracticePage, usePracticePage } from './practicePage';
import './practiceNowCard.css';

/**
 * Passed down unchanged from the Now card to the action row, where a missing handler hides the
 * About pill.
 */
interface AboutProps {
  /** Absent when the page is no practice of the catalogue. */
  onAbout?: () => void;
}

function AboutChip({ onClick }: { onClick: () => void }) {
  const t = useTranslate();
  return (
    <button type="button" className="pill" aria-label={t('media.aboutLabel')} onClick={() => onClick()}>
      <Info size="1.1em" aria-hidden /> {t('media.about')}
    </button>
  );
}

/**
 * The card's own pills come first, then About where it has a handler, then Stop, which is there
 * for either card.
 */
function PageActions({ onAbout, children }: AboutProps & { children: ReactNode }) {
  const t = useTranslate();
  return (
    <div className="practice-now-actions">
      {children}
      {onAbout && <AboutChip onClick={onAbout} />}
      <button type="button" className="pill" onClick={() => closePracticePage()}>
        <Square size="0.9em" fill="currentColor" aria-hidden /> {t('media.practicePageStop')}
      </button>
    </div>
  );
}

/** A site's own small player, framed. The app can't tell whether it plays. */
function PracticeWidgetCard({ page, onAbout }: AboutProps & { page: PracticePage }) {
  const t = useTranslate();
  // The default for widget only satisfies the type, as this card is rendered just where widget is
  // not empty. The page address can be empty here, and then the note and the link to the full
  // track are left out.
  const { title, teacher, site, widget = '' } = page;
  return (
    <section className="practice-now practice-widget" aria-label={t('media.title')}>
      <header>
        <p className="media-heading">{t('media.title')}</p>
        <h2>{title}</h2>
        {teacher && <p className="status">{teacher}</p>}
      </header>
      <PlayerFrame src={widget} title={title} />
      {page.page && <p className="hint">{t('media.practiceWidgetNote', { site })}</p>}
      <PageActions onAbout={onAbout}>
        {page.page && (
          <button type="button" className="pill" onClick={() => openLink(page.page)}>
            {t('media.practiceFullTrack', { site })} <ArrowUpRight size="1.1em" aria-hidden />
          </button>
        )}
      </PageActions>
    </section>
  );
}

/**
 * The card of a page in the phone's player. Its seek line, its keys and its show pill all call
 * that player, and a rejected call ends in onError.
 */
function NativePageCard({ page, onError, onAbout }: PageProps & AboutProps) {
  const t = useTranslate();
  const seek = usePageSeek({ page, onError });
  const { site, poster } = page;
  const isWatch = page.kind === 'watch';
  // For a practice data-watch is undefined, so React leaves the attribute out.
  const rootProps = { 'aria-label': t('media.title'), 'data-watch': isWatch ? site : undefined };
  // Without a known duration the seek line is passed on as disabled, where the compact player
  // leaves it out.
  return (
    <SheetFrame
      className="practice-now"
      rootProps={rootProps}
      paused={page.state !== 'playing'}
      close={<BackButton />}
      kicker={kickerText(t, page)}
      title={page.title}
      sub={page.teacher}
      lead={poster && <MediaArt src={poster} kind="film" shape="poster" className="practice-now-poster" />}
      seek={{ ...seek, disabled: !seek.dur, time: seek.valueText, timeTestId: 'media-time' }}
      transport={<PageTransportKeys big page={page} onError={onError} />}
    >
      <PageActions onAbout={onAbout}>
        <button type="button" className="pill" onClick={() => practicePlayer.show().catch(onError)}>
          <Maximize2 size="1em" aria-hidden /> {t(isWatch ? 'media.watchPageShow' : 'media.practicePageShow', { site })}
        </button>
      </PageActions>
    </SheetFrame>
  );
}

/** The open page on the Now tab; nothing while none is open. */
export function PracticeNowCard({ onError, onAbout }: Pick<PageProps, 'onError'> & AboutProps) {
  // The two cards are separate components so that usePageSeek is not called conditionally. A
  // change from one to the other also drops a drag position that was still held.
  const page = usePracticePage();
  if (!page) return null;
  if (page.widget) return <PracticeWidgetCard page={page} onAbout={onAbout} />;
  return <NativePageCard page={page} onError={onError} onAbout={onAbout} />;
}
