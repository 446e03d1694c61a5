/*
 * Asks for the keys of a bridge and saves them on the server that runs it. While the keys are
 * needed the form is always open; otherwise a single key opens it and Cancel folds it again. A
 * successful save empties the form, folds it and hands the returned bridge to the parent, whose
 * new setup then decides what is shown.
 */
import { useState } from 'react';
import { type Bridge, setupBridge } from '~/core/api/people/bridges';
import { isWebAddress } from '~/core/native/webAddress';
import { parseUrl } from '~/core/pairing/serverBase';
import { StepInstructions } from '~/devices/bridges/LinkedText';
import { WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { FieldsForm } from './FieldsForm';

interface BridgeSetupFormProps {
  bridgeId: string;
  /** The server that runs the bridge. */
  at: string;
  setup: NonNullable<Bridge['setup']>;
  /** Called with the bridge as it stands after saving. */
  onDone: (bridge: Bridge) => void;
}

/**
 * Spread before the field itself, so these values only fill in properties that a setup field
 * lacks.
 */
const plainText = { type: '', description: '', default_value: '', options: [] };

/** The keys that a bridge needs before it can run. Once it has them, the form folds into "Change keys". */
export function BridgeSetupForm({ bridgeId, at, setup, onDone }: BridgeSetupFormProps) {
  const t = useTranslate();
  const action = useAction();
  const [changing, setChanging] = useState(false);
  // Each save starts a new, empty form.
  const [saves, setSaves] = useState(0);
  const { needed, url } = setup;

  const save = (values: Record<string, string>) =>
    action.run('save', async () => {
      const { bridge } = await setupBridge(bridgeId, values, at);
      // Reached only if setupBridge resolves, so a refused save leaves the form open with what was
      // typed. The count is the key of FieldsForm, and changing it mounts a fresh one.
      setSaves(saves + 1);
      setChanging(false);
      if (bridge) onDone(bridge);
    });

  // Needed keys win over the local state: the form cannot be folded while the bridge still lacks
  // them.
  if (!needed && !changing) {
    return (
      <KeyRow>
        <Key onClick={() => setChanging(true)}>{t('bridges.changeKeys')}</Key>
      </KeyRow>
    );
  }
  // A pattern such as '[0-9]+' marks the field as numeric; one that merely contains digits later
  // on, such as '[a-z][0-9]', does not.
  const fields = setup.fields.map((field) => ({ ...plainText, ...field, numeric: field.pattern.startsWith('[0-9]') }));
  return (
    <div className="bridge-form">
      <StepInstructions text={setup.instructions} />
      {isWebAddress(url) && (
        <WebLink url={url} className="key">
          {t('bridges.setUpOpen', { host: parseUrl(url)?.host ?? url })}
        </WebLink>
      )}
      <FieldsForm key={saves} fields={fields} autoFocus={changing} onSubmit={save}>
        <ActionNote of={action} />
        <KeyRow>
          {!needed && <Key onClick={() => setChanging(false)}>{t('common.cancel')}</Key>}
          <Key type="submit" look="primary" busy={action.busy}>
            {t(action.busy ? 'bridges.setUpBusy' : 'bridges.setUpSave')}
          </Key>
        </KeyRow>
      </FieldsForm>
    </div>
  );
}
