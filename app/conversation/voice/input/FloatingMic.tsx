/*
 * Draws a group of keys straight into the document body, outside the thread's own markup, while
 * VoiceInput finds that they should float. It keeps no state: the props and a few hooks decide
 * which keys appear. Demo mode drops the play key, an open question drops the keyboard key, and a
 * second visible mic can replace the mic key. The bubble comes in as children, so it stays part of
 * VoiceInput's React tree.
 */
import { Keyboard } from 'lucide-react';
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { focusComposer } from '~/composer/composerBox';
import { useOtherBoxVisible } from '~/conversation/questions/form/otherBox';
import { readingPosition } from '~/conversation/voice/reading/readingPosition';
import { serverOf } from '~/core/net/routing/threadServers';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { useRail } from '~/shell/bars/corners/rail';
import { Key } from '~/shell/ui/Key';
import { PlayIcon } from '~/speech/player/kit/icons';
import { replayOnServer, speech } from '~/speech/store/speech';
import { ThreadMicKey } from './voiceKeys';
import './floatingMic.css';

/**
 * A live position is played by the session it names itself, which need not be the one passed in.
 * Any other position is replayed on the server that belongs to the passed session. Without a
 * position the tap does nothing.
 */
async function playFromMiddle(session: string): Promise<void> {
  const position = await readingPosition(session);
  if (position?.kind === 'live') await speech.gotoSentence(position.session, position.sentence);
  else if (position) await replayOnServer(serverOf(session), position.id, position.sentence);
}

interface FloatingMicProps {
  session?: string;
  borrow: boolean;
  /** A question is open. */
  asking: boolean;
  /** The mic key is needed to end what it started. */
  inUse: boolean;
  /** The hands-free bubble. */
  children: ReactNode;
}

/** The keys that stay within reach while the bars are hidden. */
export function FloatingMic({ session = '', borrow, asking, inUse, children }: FloatingMicProps) {
  const t = useTranslate();
  // The hook stands first so that it runs on every render; behind `!inUse &&` it would be skipped
  // at times and break React's hook order. While the mic is in use its key stays, even beside the
  // other one, so that the user can end what they began.
  const hasOtherMic = useOtherBoxVisible(asking) && !inUse;
  const rail = useRail();
  const demo = useDemoMode();
  // The keys show only an icon, so the same words serve as accessible name and as tooltip.
  const named = (label: string) => ({ 'aria-label': label, title: label });
  return createPortal(
    <div className="floating-mic" data-rail={rail}>
      {!demo && (
        <Key
          look="icon"
          className="play-key"
          data-testid="play-key"
          {...named(t('composer.playKey'))}
          onClick={() => playFromMiddle(session)}
        >
          <PlayIcon />
        </Key>
      )}
      {!asking && (
        <Key
          look="icon"
          className="keyboard-key"
          data-testid="keyboard-key"
          {...named(t('composer.typeKey'))}
          onClick={() => focusComposer()}
        >
          <Keyboard size="1em" aria-hidden />
        </Key>
      )}
      {!hasOtherMic && <ThreadMicKey borrow={borrow} />}
      {children}
    </div>,
    document.body,
  );
}
