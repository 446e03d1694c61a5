import { Paperclip } from 'lucide-react';
import { type ChangeEvent, useRef, useState } from 'react';
import { isNative } from '~/core/native/bridge';
import { canUseCamera, captureFromCamera } from '~/core/native/files/capture';
import { errorText } from '~/core/net/apiError';
import { useDemoMode } from '~/core/pairing/pairingHooks';
import { translate, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useIdlePreload } from '~/shell/start/firstContent';
import { Key } from '~/shell/ui/Key';
import { type AttachTarget, addIncoming, noteUpload, storeFile } from './incoming';
import './attach.css';

async function findCamera(): Promise<boolean> {
  // A desktop browser ignores a file chooser's request for the camera, so its webcam doesn't count.
  if (!isNative() && !matchMedia('(pointer: coarse)').matches) return false;
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.some(({ kind }) => kind === 'videoinput');
}

let answer: Promise<boolean> | undefined;

/** Whether this is a phone or tablet with a camera. It is checked once per page. */
function hasCamera(): Promise<boolean> {
  answer ??= findCamera().catch(() => false);
  return answer;
}

/** False until the check has answered. */
const useHasCamera = (): boolean => useLoad('camera', hasCamera).data ?? false;

/**
 * Stores files one at a time. A failure stops the rest; the files stored before it are still handed over. Whoever waits
 * for them can try the others again.
 */
async function sendFiles(files: File[], target: AttachTarget): Promise<void> {
  const total = files.length;
  const notes = files.map(({ name }) => noteUpload(target.draftKey, name));
  let stored = 0;
  const store = async (): Promise<boolean> => {
    const paths: string[] = [];
    try {
      for (const file of files.slice(stored)) {
        const text =
          total > 1
            ? translate('composer.sendingOf', { index: stored + 1, total })
            : translate('composer.sendingFile', { name: file.name });
        incoming.tell({ text }, target.onStatus);
        paths.push(await storeFile(file, target));
        notes[stored]?.();
        stored += 1;
      }
      incoming.tell(null, target.onStatus);
    } catch (failure) {
      const error = errorText(failure);
      const text = stored ? translate('composer.attachFailed', { error, count: stored }) : error;
      incoming.tell({ text, failed: true }, target.onStatus);
    }
    if (paths.length) incoming.deliver(paths, target.onFiles);
    if (stored < total && incoming.sentIn()) return false;
    incoming.done();
    for (const end of notes) end();
    return stored === total;
  };
  let storing: Promise<boolean> | undefined;
  const finish = () => {
    storing ??= store().finally(() => {
      storing = undefined;
    });
    return storing;
  };
  const incoming = addIncoming(target.draftKey, finish);
  await finish();
}

const LazyAttachMenu = lazyPart(async () => (await import('./AttachMenu')).AttachMenu);

interface AttachKeyProps extends AttachTarget {
  /** Why nothing can be attached here. A press then only shows this text. */
  blocked?: string;
}

/** The paperclip: attaches files, or a photo or video from the camera. */
export function AttachKey({ blocked: reason, ...target }: AttachKeyProps) {
  const t = useTranslate();
  const blocked = useDemoMode() ? t('welcome.notInDemo') : reason;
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
    if (!canUseCamera()) return (kind === 'photo' ? photoInput : videoInput).current?.click();
    captureFromCamera(kind).then(
      (file) => file && send([file]),
      (error) => target.onStatus({ text: errorText(error), failed: true }),
    );
  };
  const press = () => {
    if (blocked) target.onStatus({ text: blocked });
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
