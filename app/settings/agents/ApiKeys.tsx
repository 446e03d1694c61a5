/*
 * Lists an agent's provider slots, each with a way to add or remove its API key. Which slot has
 * its editor open is kept in the shared `actions.panels`, not in the slot, so opening one closes
 * another. Adding and removing both end in `saveApiKey`, where an empty key stands for removal.
 * The typed key lives in the editor's state and is gone when the editor closes.
 */
import { useState } from 'react';
import type { HarnessEntry } from '~/core/api/settings/agents';
import { isWebAddress } from '~/core/native/webAddress';
import { WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { InlineForm } from '~/settings/subpage/InlineForm';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { type ApiKeySlot, type HarnessActions, slotKey } from './useHarnessActions';

interface SlotProps {
  entry: HarnessEntry;
  slot: ApiKeySlot;
  actions: HarnessActions;
}

function KeyEditor({ entry, slot, actions }: SlotProps) {
  const t = useTranslate();
  // Nothing here clears the state after saving. It goes when `panels.apiKey` changes and `Slot` no
  // longer renders the editor.
  const [key, setKey] = useState('');
  // Fills the provider's name into both the label and the hint.
  const provider = { provider: slot.name };
  return (
    <InlineForm onSubmit={() => actions.saveApiKey(entry, slot, key)}>
      <Field
        label={t('harnesses.keyLabel', provider)}
        type="password"
        autoFocus
        // Uncontrolled, because React would copy the secret into the element's `value` attribute.
        onChange={(event) => setKey(event.target.value)}
        {...verbatimInput}
      />
      <p className="hint">
        {t('harnesses.freeModelsHint', provider)}{' '}
        {isWebAddress(slot.signup) && (
          <WebLink url={slot.signup} className="link">
            {t('harnesses.getKey')}
          </WebLink>
        )}
      </p>
      <KeyRow>
        <Key onClick={() => actions.showPanel('apiKey')}>{t('common.cancel')}</Key>
        <BusyKey
          type="submit"
          look="primary"
          busy={actions.isRunning('apiKey', slotKey(entry, slot))}
          disabled={!key.trim()}
          waits={actions.action.busy}
        >
          {t('harnesses.saveKey')}
        </BusyKey>
      </KeyRow>
    </InlineForm>
  );
}

/**
 * Takes one of three forms: the editor if this slot's panel is open, a remove key if a key is set,
 * else an add key. The open panel is tested first, so it wins whatever `slot.set` says.
 */
function Slot({ entry, slot, actions }: SlotProps) {
  const t = useTranslate();
  // Names the slot together with its agent, as the same `panels` and running action serve more
  // than one slot.
  const key = slotKey(entry, slot);
  // True while any action of the shared `actions` runs, so the slot's keys wait for it.
  // `isRunning` is narrower and marks just the key whose own work is under way.
  const { busy } = actions.action;
  if (actions.panels.apiKey === key) return <KeyEditor entry={entry} slot={slot} actions={actions} />;
  return (
    <div className="subpage-keys api-key">
      {slot.set ? (
        <>
          <span>{t('harnesses.keySet', { provider: slot.name })}</span>
          <BusyKey
            busy={actions.isRunning('apiKey', key)}
            waits={busy}
            onClick={() => actions.saveApiKey(entry, slot, '')}
          >
            {t('harnesses.removeKey')}
          </BusyKey>
        </>
      ) : (
        <Key waits={busy} onClick={() => actions.showPanel('apiKey', key)}>
          {t('harnesses.addKey', { provider: slot.name })}
        </Key>
      )}
    </div>
  );
}

/** The providers whose API keys add free models to an agent. A key is sent once and never shown again. */
export function ApiKeys({ entry, actions }: Omit<SlotProps, 'slot'>) {
  // The heading is shown even if `api_keys` is empty, so leaving the whole block out is up to the
  // caller.
  const t = useTranslate();
  return (
    <div className="api-keys" data-testid="api-keys">
      <h3>{t('harnesses.freeModels')}</h3>
      {entry.api_keys.map((slot) => (
        <div key={slot.id} data-provider={slot.id}>
          <Slot entry={entry} slot={slot} actions={actions} />
        </div>
      ))}
    </div>
  );
}
