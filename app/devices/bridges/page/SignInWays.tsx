/*
 * Splits a bridge's flows into the first, which gets the prominent key, and the rest, which become
 * rows below it. A short list of rows is always open, while a longer one follows `othersOpen`,
 * which the parent holds. Starting any way hands its flow to `onStart`.
 */
import { useEffect, useRef } from 'react';
import type { Bridge, BridgeFlow } from '~/core/api/people/bridges';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { LinkRow } from '~/shell/ui/rows/LinkRow';

/** With more ways than this, all but the first are folded away. */
const flowsFoldAt = 3;

interface SignInWaysProps {
  bridge: Bridge;
  othersOpen: boolean;
  onToggleOthers: () => void;
  onStart: (flow: BridgeFlow) => void;
}

/** A key for a bridge's main way to sign in, and a row for each other way. */
export function SignInWays({ bridge: { flows, logins }, othersOpen, onToggleOthers, onStart }: SignInWaysProps) {
  const t = useTranslate();
  const list = useRef<HTMLDivElement>(null);
  // Runs after the rows are in the page, so the ref is set by the time it scrolls. With 'nearest',
  // a list that is already in view does not move.
  useEffect(() => {
    if (othersOpen) list.current?.scrollIntoView({ block: 'nearest' });
  }, [othersOpen]);

  const [main, ...others] = flows;
  if (!main) return null;
  // The count includes the main way: three flows leave two rows open, while four put three rows
  // behind the key.
  const folds = flows.length > flowsFoldAt;
  const adds = logins.length > 0;
  // The main flow is named only where there is another to tell it from.
  const label =
    others.length > 0
      ? t(adds ? 'bridges.addAccountUsing' : 'bridges.signInUsing', { flow: main.name })
      : t(adds ? 'bridges.addAccount' : 'bridges.signIn');

  return (
    <div className="bridge-ways">
      <KeyRow>
        <Key look={adds ? 'plain' : 'primary'} title={main.description || main.name} onClick={() => onStart(main)}>
          {label}
        </Key>
        {folds && (
          <Key look="quiet" aria-expanded={othersOpen} onClick={onToggleOthers}>
            {t('bridges.otherWays')}
          </Key>
        )}
      </KeyRow>
      {others.length > 0 && (!folds || othersOpen) && (
        <div ref={list} className="bridge-other-ways">
          {!folds && <p className="hint">{t('bridges.orWith')}</p>}
          {others.map((flow) => (
            <LinkRow key={flow.id} label={<b>{flow.name}</b>} hint={flow.description} onClick={() => onStart(flow)} />
          ))}
        </div>
      )}
    </div>
  );
}
