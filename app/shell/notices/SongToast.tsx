import { X } from 'lucide-react';
import { useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { Key } from '~/shell/ui/Key';
import { moveNoticesEdge } from './noticesEdge';

/** Says what song has begun. */
export function SongToast({ text, onClose }: { text: string; onClose: () => void }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const box = useFocusBack<HTMLDivElement>();
  const open = () => {
    onClose();
    void navigate('/media');
  };
  return (
    <div
      ref={box}
      className="notice-toast song-toast"
      onPointerDownCapture={keepFocus}
      {...useSwipeAway(onClose, moveNoticesEdge)}
    >
      <button
        type="button"
        className="notice-open"
        aria-label={`${t('media.title')}: ${text}. ${t('notice.openMedia')}`}
        onClick={open}
      >
        <span aria-hidden="true">♪</span> {text}
      </button>
      <Key look="icon" aria-label={t('common.dismiss')} onClick={onClose}>
        <X size="1em" aria-hidden />
      </Key>
    </div>
  );
}
