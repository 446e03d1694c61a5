import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import './choiceSheet.css';

interface ChoiceSheetProps {
  /** The sheet's name, and its heading unless `heading` is given. */
  label: string;
  heading?: string;
  /** The thread's title, shown under the heading. */
  title?: string;
  className?: string;
  /** The keys after Cancel. */
  keys?: ReactNode;
  onBack?: () => void;
  onClose: () => void;
  children: ReactNode;
}

/** The frame of a sheet that asks something about a thread: a heading, the choices, and Cancel. */
export function ChoiceSheet({ label, heading, title, className, keys, onBack, onClose, children }: ChoiceSheetProps) {
  const t = useTranslate();
  return (
    <Sheet
      label={label}
      className={classNames('choice-sheet', className)}
      title={heading ?? label}
      hint={title}
      onBack={onBack}
      onClose={onClose}
    >
      {children}
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        {keys}
      </KeyRow>
    </Sheet>
  );
}

/** A list of `MenuItem`s in a sheet. */
export const ChoiceMenu = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <div className="choice-menu" role="menu" aria-label={label} data-choices data-testid={testId}>
    {children}
  </div>
);
