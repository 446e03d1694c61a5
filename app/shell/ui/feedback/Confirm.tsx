import { type ReactNode, useEffect, useId, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import './feedback.css';

interface ConfirmProps {
  question: ReactNode;
  /** Says what will happen: "Delete", not "OK". */
  confirmLabel: string;
  cancelLabel?: string;
  /** What is confirmed cannot be undone. */
  danger?: boolean;
  /** The confirmed action is running. */
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  testId?: string;
  confirmTestId?: string;
}

/** A question with two keys, shown in place. Cancel takes the focus, and gives it back; Escape and the back key cancel too. */
export function Confirm(props: ConfirmProps) {
  const { question, confirmLabel, cancelLabel, danger, busy, onConfirm, onCancel } = props;
  const t = useTranslate();
  const id = useId();
  const box = useFocusBack<HTMLDivElement>();
  const cancelKey = useRef<HTMLButtonElement>(null);
  useBackClose(true, onCancel);
  useEffect(() => cancelKey.current?.focus(), []);
  return (
    <div ref={box} className="ui-confirm" role="alertdialog" aria-labelledby={id} data-testid={props.testId}>
      <p id={id}>{question}</p>
      <KeyRow>
        <Key ref={cancelKey} onClick={() => onCancel()}>
          {cancelLabel ?? t('common.cancel')}
        </Key>
        <Key
          look={danger ? 'danger' : 'primary'}
          busy={busy}
          data-testid={props.confirmTestId}
          onClick={() => onConfirm()}
        >
          {confirmLabel}
        </Key>
      </KeyRow>
    </div>
  );
}
