import { type ComponentProps, type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { type ComposerText, useHasText } from '~/composer/composerText';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { isTakenByInputMethod } from '~/shell/gestures/keyboard';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';
import { useBoxFocus, useHintRow } from './boxFocus';
import { composerHeight, composerMaxHeight, previewComposerHeight, setComposerHeight } from './composerHeight';
import { Grip } from './Grip';
import { readLines } from './measureBox';
import { setComposerThin, useFoldClasses } from './thin';
import './composer.css';

const LazySizeMenu = lazyPart(async () => (await import('./SizeMenu')).SizeMenu);

/** A height this close to one line snaps to it. */
const snapPx = 12;

const oneLineBoxHeight = (box: HTMLElement) => {
  const { line, frame } = readLines(box);
  return line + frame;
};

/** Stores the height at which a gesture ended. One line is not stored: it lasts only while the box holds text. */
function commitComposerHeight(box: HTMLTextAreaElement, height: number): void {
  const oneLine = oneLineBoxHeight(box);
  if (height > oneLine + snapPx) setComposerHeight(Math.min(height, composerMaxHeight()));
  else if (box.value) previewComposerHeight(oneLine);
  else setComposerHeight(null);
}

/** The handle on the composer's top edge. A drag resizes the text box, and a tap opens the size menu. */
function ComposerGrip() {
  const chosen = useStore(composerHeight);
  const [menuOpen, setMenuOpen] = useState(false);
  const wrap = useRef<HTMLDivElement>(null);
  const findBox = () => wrap.current?.closest('.composer')?.querySelector('textarea');
  const withBox = (action: (box: HTMLTextAreaElement) => void) => {
    const box = findBox();
    if (box) action(box);
  };

  return (
    <div ref={wrap} className="composer-grip-wrap">
      <Grip
        testId="composer-grip"
        chosen={chosen}
        height={() => findBox()?.offsetHeight}
        onDrag={(height) =>
          withBox((box) => {
            setMenuOpen(false);
            setComposerThin(false);
            setComposerHeight(Math.max(oneLineBoxHeight(box), Math.min(composerMaxHeight(), height)), false);
          })
        }
        onDragEnd={(height) => withBox((box) => commitComposerHeight(box, height))}
        onTap={() => setMenuOpen(!menuOpen)}
        onDoubleTap={() => {
          setMenuOpen(false);
          setComposerThin(false);
          setComposerHeight(null);
        }}
        onStep={(direction) =>
          withBox((box) =>
            commitComposerHeight(box, (composerHeight.get() ?? box.offsetHeight) + direction * readLines(box).line),
          )
        }
      />
      {menuOpen && <LazySizeMenu onClose={() => setMenuOpen(false)} />}
    </div>
  );
}

/**
 * The frame of every composer: it has the size grip, and folds into one row while idle. Its children are rows; those
 * of class `composer-entry` (the text box) and `composer-row` (the keys) share the one row when folded.
 */
export function ComposerFrame({ className = '', children, ...rest }: ComponentProps<'div'>) {
  useBoxFocus();
  useFoldClasses();
  return (
    <div className={`composer ${className}`.trim()} {...rest}>
      <ComposerGrip />
      {children}
    </div>
  );
}

/** Holds keys at the start of the text box's first line in thin mode. They give way once there is text. */
export function BoxLeadHolder({ text, children }: { text: ComposerText; children: ReactNode }) {
  const hasText = useHasText(text);
  return (
    <div className={hasText ? 'box-lead gone' : 'box-lead'} data-testid="box-lead">
      {children}
    </div>
  );
}

/** The send shortcut as it is printed on the user's keyboard. */
function sendKeysText(): string {
  const device = navigator.platform || navigator.userAgent;
  return /Mac|iPhone|iPad/.test(device) ? '⌘+Enter' : 'Ctrl+Enter';
}

/** The line under a composer that names the send shortcut. */
export function SendHint() {
  const t = useTranslate();
  return useHintRow() && <p className="send-hint">{t('composer.sendHint', { keys: sendKeysText() })}</p>;
}

interface ComposerTextBoxProps extends Omit<AutoGrowProps, 'onChange' | 'onKeyDown'> {
  onChange: (text: string, caret: number) => void;
  /** Called for Ctrl+Enter and ⌘+Enter. Plain Enter makes a new line. */
  onSend: () => void;
}

/** The resizable text box of a composer. */
export function ComposerTextBox({ onChange, onSend, ...rest }: ComposerTextBoxProps) {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isTakenByInputMethod(event)) return;
    event.preventDefault();
    onSend();
  };
  return (
    <AutoGrow
      resizable
      className="composer-box"
      aria-label={rest.placeholder}
      onChange={({ target }) => onChange(target.value, target.selectionEnd)}
      onKeyDown={onKeyDown}
      {...rest}
    />
  );
}
