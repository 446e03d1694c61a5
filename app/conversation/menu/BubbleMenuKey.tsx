/*
 * Gives a bubble its own way to the thread's menu: a key that opens a pop-up anchored at it. The
 * open state lives in BubbleMenuKey and is set by a press or by the app's request to open the chat
 * menu. The entries are built only while the pop-up is open.
 */
import { EllipsisVertical } from 'lucide-react';
import { Fragment, useEffect, useRef, useState } from 'react';
import { useThreadPage } from '~/conversation/context/pageContext';
import { useTranslate } from '~/i18n/runtime';
import { onOpenChatMenu } from '~/shell/nav/Nav';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Key } from '~/shell/ui/Key';
import { useThreadMenu } from './useThreadMenu';
import './bubbleMenu.css';

function BubbleMenuEntries({ close }: { close: () => void }) {
  const { showNote } = useThreadPage();
  const threadMenuEntries = useThreadMenu();
  // Closes the menu before the note is shown on the page.
  const note = (text: string) => {
    close();
    showNote({ text });
  };
  const entries = threadMenuEntries(close, note, true);
  // Sorts a copy, so the built list stays as it was. The sort is stable: only the "bubble" entry
  // moves to the front, and the others keep their order.
  const wayOutFirst = [...entries].sort((one, other) => Number(other.key === 'bubble') - Number(one.key === 'bubble'));
  return wayOutFirst.map(({ key, node }) => <Fragment key={key}>{node}</Fragment>);
}

/** The thread's menu inside a bubble, which has no app menu: a key, and a pop-up at it. */
export function BubbleMenuKey({ className }: { className?: string }) {
  const t = useTranslate();
  const key = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  // The same request that opens the app's menu elsewhere opens this pop-up.
  useEffect(() => onOpenChatMenu(() => setOpen(true)), []);
  const label = t('thread.menu');
  const close = () => setOpen(false);
  return (
    <>
      <Key
        ref={key}
        look="icon"
        className={className}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => setOpen(true)}
      >
        <EllipsisVertical size="1em" aria-hidden />
      </Key>
      {open && (
        <PopoverMenu anchor={key} label={label} className="bubble-menu" onClose={close}>
          <BubbleMenuEntries close={close} />
        </PopoverMenu>
      )}
    </>
  );
}
