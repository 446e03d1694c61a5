/*
 * Shows a conversation inside another page by giving the thread screen a frame of its own in place
 * of the usual header. The dock passes the frame and the host's callbacks to the thread page,
 * which builds the shared page model and then renders the frame around the messages and composer.
 * The frame reads the session and title from that model, so it works only inside a thread page.
 */
import { X } from 'lucide-react';
import { useNavigate } from 'react-router';
import { type ThreadFrameProps, useThreadPage } from '~/conversation/context/pageContext';
import { ThreadPage } from '~/conversation/page/ThreadPage';
import { useKeepControl } from '~/conversation/voice/reading/KeepReading';
import { threadPath } from '~/core/net/links/threadLinks';
import { useTranslate } from '~/i18n/runtime';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import type { ThreadDockProps } from '~/speech/player/playerSlots';
import { KeepReadingSwitch } from '~/speech/player/ReadingPopups';
import './threadDock.css';

/** What a docked thread has in place of the page's header. */
function DockFrame({ onClose, onInput, children }: ThreadFrameProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { session, title } = useThreadPage();
  const keep = useKeepControl();
  // The dock closes first, then the route changes. The title travels in the navigation state,
  // where the full page reads it as its arrival title.
  const openPage = () => {
    onClose();
    void navigate(threadPath(session), { state: { title } });
  };
  return (
    <section
      className="talk-dock"
      aria-label={t('speech.dockRegion', { title })}
      data-testid="talk-dock"
      onInput={onInput}
    >
      <div className="talk-dock-head">
        <button type="button" className="talk-dock-title" title={t('speech.openConversation')} onClick={openPage}>
          {title}
        </button>
        <PlayerKey atOnce label={t('speech.dockClose')} data-testid="talk-dock-close" onClick={() => onClose()}>
          <X size="0.9em" aria-hidden />
        </PlayerKey>
      </div>
      {keep && <KeepReadingSwitch keep={keep} />}
      {children}
    </section>
  );
}

/** A thread in small, docked at the foot of another page. */
export const ThreadDock = (dock: ThreadDockProps) => (
  <ThreadPage key={dock.session} session={dock.session} dock={{ ...dock, Frame: DockFrame }} />
);
