/*
 * Takes files from the user and hands them to `sendFiles` for the box that `target` names. A press
 * shows why attaching is blocked, opens the menu on a touch device with a camera, or goes straight
 * to the file chooser. Chosen files and camera captures meet in `send`, which keeps the key busy
 * until they are dealt with. The camera check is shared by all keys on the page.
 */
import { Paperclip } from 'lucide-react';
import { type ChangeEvent, useRef, useState } from 'react';
import { isNative } from '~/core/device/bridge';
import { errorText } from '~/core/model/apiError';
import { canUseCamera, captureFromCamera } from '~/core/native/files/capture';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useIdlePreload } from '~/shell/start/firstContent';
import { Key } from '~/shell/ui/Key';
import { type AttachTarget, showStatus } from './attachTarget';
import { sendFiles } from './sendFiles';
import './attach.css';

async function findCamera(): Promise<boolean> {
  // A desktop browser ignores a file chooser's request for the camera, so its webcam doesn't count.
  if (!isNative() && !matchMedia('(pointer: coarse)').matches) return false;
  // Throws where the browser offers no `mediaDevices`, as on a page without a secure origin;
  // `hasCamera` turns that into false.
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.some(({ kind }) => kind === 'videoinput');
}

/**
 * Holds the promise and not its result, so keys that mount during the check share it.
 */
let answer: Promise<boolean> | undefined;

/** Whether this is a phone or tablet with a camera. It is checked once per page. */
function hasCamera(): Promise<boolean> {
  // The `catch` is part of what is stored: a failed check counts as no camera until the page is
  // loaded again.
  answer ??= findCamera().catch(() => false);
  return answer;
}

/** False until the check has answered. */
const useHasCamera = (): boolean => useLoad('camera', hasCamera).data ?? false;

const LazyAttachMenu = lazyPart(async () => (await import('./AttachMenu')).AttachMenu);

interface AttachKeyProps extends AttachTarget {
  /** Why nothing can be attached here. A press then only shows this text. */
  blocked?: string;
}

/** The paperclip: attaches files, or a photo or video from the camera. */
export function AttachKey({ blocked: reason, ...target }: AttachKeyProps) {
  const t = useTranslate();
  // In demo mode this text wins over the caller's reason.
  const blocked = useDemoMode() ? t('welcome.notInDemo') : reason;
  // Also false while the check runs, so an early press opens the file chooser instead of waiting.
  const hasMenu = useHasCamera() && !blocked;
  const [busy, setBusy] = useState(false);
  const [menuOpen, setMenuOpen] = useState(false);
  const key = useRef<HTMLButtonElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  const photoInput = useRef<HTMLInputElement>(null);
  const videoInput = useRef<HTMLInputElement>(null);
  useIdlePreload(LazyAttachMenu.load);

  const send = async (files: File[]) => {
    if (!files.length) return;
    setBusy(true);
    await sendFiles(files, target);
    setBusy(false);
  };
  // Serves all three inputs. The files are copied to an array first, because clearing the value
  // empties the input's own list.
  const onChosen = ({ target: input }: ChangeEvent<HTMLInputElement>) => {
    const files = [...(input.files ?? [])];
    // Otherwise choosing the same file again would not be a change.
    input.value = '';
    void send(files);
  };
  const chooseFiles = () => {
    setMenuOpen(false);
    fileInput.current?.click();
  };
  const capture = (kind: 'photo' | 'video') => {
    setMenuOpen(false);
    // Without the native camera, a hidden input with `capture` asks the phone's browser to open
    // its camera.
    if (!canUseCamera()) return (kind === 'photo' ? photoInput : videoInput).current?.click();
    // No file means that there is nothing to send. The second callback gets errors of the capture
    // itself, not those of `send`.
    captureFromCamera(kind).then(
      (file) => file && send([file]),
      (error) => showStatus(target.draftKey, { text: errorText(error), failed: true }),
    );
  };
  const press = () => {
    // The key isn't disabled when blocked, since the press is what brings up the reason.
    if (blocked) showStatus(target.draftKey, { text: blocked });
    else if (hasMenu) setMenuOpen(!menuOpen);
    else chooseFiles();
  };

  const label = t('composer.attach');
  const chooser = { type: 'file', hidden: true, onChange: onChosen };
  return (
    <>
      <input ref={fileInput} {...chooser} multiple data-testid="attach-files-input" />
      <input ref={photoInput} {...chooser} accept="image/*" capture="environment" data-testid="attach-photo-input" />
      <input ref={videoInput} {...chooser} accept="video/*" capture="environment" data-testid="attach-video-input" />
      <Key
        ref={key}
        look="icon"
        className="attach"
        busy={busy}
        aria-label={label}
        title={label}
        aria-haspopup={hasMenu ? 'menu' : undefined}
        aria-expanded={hasMenu ? menuOpen : undefined}
        data-blocked={blocked ? true : undefined}
        onPointerDownCapture={keepFocus}
        onClick={press}
      >
        {busy ? <span className="spinner" aria-hidden /> : <Paperclip size="1.1em" aria-hidden />}
      </Key>
      {menuOpen && (
        <LazyAttachMenu anchor={key} onChoose={chooseFiles} onCapture={capture} onClose={() => setMenuOpen(false)} />
      )}
    </>
  );
}
