import { Download, ExternalLink, X } from 'lucide-react';
import {
  type MouseEvent,
  type ReactNode,
  type Ref,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { openExternal } from '~/core/native/links';
import { savedTexts, saveFailureText } from '~/files/savedTexts';
import { type MediaSaveRequest, saveMedia } from '~/files/saveMedia';
import { PlayerFrame } from '~/files/video/PlayerFrame';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { useTimedState } from '~/lib/clock';
import { failureMs } from '~/lib/dom/visibility';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Key } from '~/shell/ui/Key';
import { ZoomImage } from './ZoomImage';
import './viewer.css';

/** How long an older browser may take to go back one entry. If an embedded player has used that, the page isn't told. */
const popTimeoutMs = 1_000;

/** How long the viewer says that something was saved. */
const savedMs = 3_500;
const noteMs = (note: TextKey) => (Object.values(savedTexts).includes(note) ? savedMs : failureMs);

/** The history entry below the viewer's, which lies further back once an embedded player has navigated. */
const entryBelow = () =>
  'navigation' in window ? navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1] : undefined;

/**
 * Gives the viewer a history entry, so that the browser's back button closes only the viewer. Returns the function that
 * closes it from inside, which goes back so that no entry is left behind.
 */
function useHistoryClose(onClose: () => void): () => void {
  const [leaving, setLeaving] = useState(false);
  const close = useEffectEvent(onClose);

  useEffect(() => {
    // A viewer that was replaced or unmounted by its owner has left its entry: take that one over.
    if (!history.state?.imageViewer) history.pushState({ ...history.state, imageViewer: true }, '');
    const onPop = () => close();
    window.addEventListener('popstate', onPop);
    return () => window.removeEventListener('popstate', onPop);
  }, []);

  // Going back from an effect makes it happen once, however often the user taps.
  useEffect(() => {
    if (!leaving) return;
    const below = entryBelow();
    // The viewer stays until it has left its entry, however long that takes, so that the next Back isn't taken for it.
    if (below) return void navigation.traverseTo(below.key).committed?.catch(() => {});
    history.back();
    const timer = setTimeout(() => close(), popTimeoutMs);
    return () => clearTimeout(timer);
  }, [leaving]);

  return () => setLeaving(true);
}

/** Saves the viewer's item, one save at a time, with the note that tells how it is going. Who has closed it reads of a failure. */
function useSaving(request: MediaSaveRequest | undefined) {
  const t = useTranslate();
  const [busy, setBusy] = useState(false);
  const [outcome, setOutcome] = useTimedState<TextKey>(noteMs);
  const begin = useLateFailure();

  const start = async () => {
    if (!request || busy) return;
    setBusy(true);
    const report = begin(request.name);
    const fail = (error: unknown) => {
      const why = saveFailureText(error);
      report.failed(new Error(t(why)));
      return why;
    };
    setOutcome(await saveMedia(request).then((where) => savedTexts[where], fail));
    setBusy(false);
  };
  const note: TextKey | undefined = busy ? 'viewer.saving' : outcome;
  return { busy, note, start };
}

/** Another site's player, shown in a frame. */
interface ViewerEmbed {
  src: string;
  /** Receives the frame, for talking to the player. */
  frame?: Ref<HTMLIFrameElement>;
  tall?: boolean;
  hint?: string;
  /** An extra key. */
  also?: { label: string; run: () => void };
  /** The key that opens the item outside the app; `before` runs first. */
  open: { label: string; url: string; before?: () => void };
}

export interface MediaViewerProps {
  /** The picture. */
  src?: string;
  video?: string;
  embed?: ViewerEmbed;
  alt: string;
  caption?: string;
  save?: MediaSaveRequest;
  /** The browser can't show the picture or the video. */
  onError?: () => void;
  onClose: () => void;
  /** Shown when there is no picture, video or embed. A `<video>` among them is fitted like the viewer's own. */
  children?: ReactNode;
}

const notBackdrop = '.zoom-box, .viewer-menu, iframe, video, button, a';

/** React passes a portal's events on to its owner, which may be a message row with gestures of its own. */
const keepInside = (event: SyntheticEvent) => event.stopPropagation();

function EmbedKeys({ embed: { also, open } }: { embed: ViewerEmbed }) {
  const openOutside = () => {
    open.before?.();
    void openExternal(open.url);
  };
  return (
    <div className="viewer-keys">
      {also && (
        <Key data-testid="viewer-embed-also" onClick={() => also.run()}>
          {also.label}
        </Key>
      )}
      <Key data-testid="viewer-embed-open" onClick={openOutside}>
        <ExternalLink aria-hidden size="1em" />
        {open.label}
      </Key>
    </div>
  );
}

function SaveMenu({ onSave, onClose }: { onSave: () => void; onClose: () => void }) {
  const t = useTranslate();
  useBackClose(true, onClose);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the clicks come from its items, which are buttons
    <div className="menu viewer-menu" role="menu" data-testid="image-viewer-menu" onClick={onClose}>
      <MenuItem data-testid="image-viewer-menu-save" onClick={onSave}>
        {t('viewer.saveMenu')}
      </MenuItem>
      <MenuItem>{t('common.cancel')}</MenuItem>
    </div>
  );
}

/** Shows a picture, a video or an embedded player over the whole page, for as long as it is mounted. */
export function MediaViewer({ src, video, embed, alt, caption, save, onError, onClose, children }: MediaViewerProps) {
  const t = useTranslate();
  const dialog = useRef<HTMLDivElement>(null);
  const [menuOpen, setMenuOpen] = useState(false);
  const saving = useSaving(save);
  const close = useHistoryClose(onClose);
  useFocusInside(dialog);
  useBackClose(true, close);

  const onClick = (event: MouseEvent) => {
    keepInside(event);
    if (event.target instanceof Element && !event.target.closest(notBackdrop)) close();
  };
  const onSave = () => {
    setMenuOpen(false);
    saving.start();
  };

  let content = children;
  if (embed) {
    const { src, frame, tall } = embed;
    content = (
      <PlayerFrame src={src} title={alt} ref={frame} className={tall ? 'tall' : undefined} data-testid="viewer-embed" />
    );
  } else if (video) {
    content = (
      // biome-ignore lint/a11y/useMediaCaption: the videos are other people's files, which bring no captions
      <video
        data-testid="viewer-video"
        src={video}
        aria-label={alt}
        controls
        playsInline
        preload="metadata"
        onError={onError}
      />
    );
  } else if (src) {
    const onLongPress = save && (() => setMenuOpen(true));
    content = <ZoomImage src={src} alt={alt} onError={onError} onSwipeClose={close} onLongPress={onLongPress} />;
  }

  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it through the back stack
    <div
      ref={dialog}
      className="image-viewer"
      role="dialog"
      aria-modal="true"
      aria-label={alt}
      data-testid="image-viewer"
      data-own-pinch=""
      tabIndex={-1}
      onClick={onClick}
      onPointerDown={keepInside}
      onContextMenu={keepInside}
    >
      <div className="viewer-bar">
        {save && (
          <Key
            look="icon"
            data-testid="image-viewer-save"
            aria-label={t('viewer.save')}
            title={t('viewer.save')}
            busy={saving.busy}
            onClick={onSave}
          >
            <Download aria-hidden />
          </Key>
        )}
        <Key look="icon" data-testid="image-viewer-close" aria-label={t('common.close')} onClick={close}>
          <X aria-hidden />
        </Key>
      </div>
      <div className="viewer-stage">{content}</div>
      <div className="viewer-foot">
        {saving.note && (
          <p className="viewer-note" role="status" data-testid="image-viewer-note">
            {t(saving.note)}
          </p>
        )}
        {caption && <p className="viewer-caption">{caption}</p>}
        {embed?.hint && <p className="hint">{embed.hint}</p>}
        {embed && <EmbedKeys embed={embed} />}
      </div>
      {menuOpen && <SaveMenu onSave={onSave} onClose={() => setMenuOpen(false)} />}
    </div>,
    document.body,
  );
}
