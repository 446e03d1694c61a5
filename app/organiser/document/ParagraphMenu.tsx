import { Ellipsis } from 'lucide-react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Key } from '~/shell/ui/Key';
import type { SourceText } from './markdownBlocks';
import type { ParagraphChange } from './useDocEdits';

const changes = ['shorten', 'expand', 'plainer', 'delete'] as const;

interface ParagraphMenuProps {
  /** The one that the words in the box would be about. An open menu stays with its own. */
  paragraph: SourceText;
  /** The words in the box are on their way. */
  waits: boolean;
  /** An agent is being asked for a change. */
  isChanging: boolean;
  onOpen: (paragraph: SourceText) => void;
  /** The words in the box are a question, or say how to rewrite the paragraph. */
  onWrite: (paragraph: SourceText, action?: 'rewrite') => void;
  onChange: (paragraph: SourceText, change: ParagraphChange) => void;
}

/** What can be done with a paragraph of a document. */
export function ParagraphMenu({ paragraph, waits, isChanging, onOpen, onWrite, onChange }: ParagraphMenuProps) {
  const t = useTranslate();
  const key = useRef<HTMLButtonElement>(null);
  const [opened, setOpened] = useState<SourceText>();
  const close = () => setOpened(undefined);
  const open = () => {
    onOpen(paragraph);
    setOpened(paragraph);
  };
  const write = (about: SourceText, action?: 'rewrite') => {
    // What lies behind an open menu can't take the focus.
    flushSync(close);
    onWrite(about, action);
  };
  return (
    <>
      <Key
        ref={key}
        look="icon"
        data-testid="paragraph-menu"
        aria-haspopup="menu"
        aria-expanded={opened !== undefined}
        aria-label={t('doc.menu')}
        title={t('doc.menu')}
        waits={waits}
        onClick={open}
      >
        <Ellipsis size="1.2em" aria-hidden />
      </Key>
      {opened && (
        <PopoverMenu anchor={key} label={t('doc.menu')} onClose={close}>
          <MenuItem onClick={() => write(opened)}>{t('doc.ask')}</MenuItem>
          <MenuItem onClick={() => write(opened, 'rewrite')}>{t('doc.rewrite')}</MenuItem>
          {changes.map((change) => (
            <MenuItem
              key={change}
              waits={isChanging}
              onClick={() => {
                close();
                onChange(opened, change);
              }}
            >
              {t(`doc.${change}`)}
            </MenuItem>
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
