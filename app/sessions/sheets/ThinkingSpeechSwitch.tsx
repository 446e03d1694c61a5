/*
 * Loads a thread's setting for spoken thinking and shows it as a switch. Changes go to the server,
 * and its answer replaces the loaded state, so the switch follows what the server reports.
 */
import { fetchThinkingSpeech, setThinkingSpeech } from '~/core/api/speech/voices';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { Key } from '~/shell/ui/Key';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/** Whether a thread's agent has its thinking read aloud. Shows nothing until the server has said. */
export function ThinkingSpeechSwitch({ session }: { session: string }) {
  const t = useTranslate();
  const state = useLoad([session], () => fetchThinkingSpeech(session));
  const action = useAction();
  if (!state.data) return null;

  // `supported` picks the hint. It locks the switch only while that is off, so a setting that is
  // on can still be turned off. `own` shows the key back to the default.
  const { enabled, supported, own } = state.data;
  // True and false set the thread's own value; null, from the key, goes back to the default.
  const change = (next: boolean | null) =>
    action.run('change', async () => state.setData(await setThinkingSpeech(session, next)));
  return (
    <div>
      <SwitchRow
        label={t('thread.thinkingSpeech')}
        hint={t(supported ? 'thread.thinkingSpeechNote' : 'thread.thinkingSpeechUnavailable')}
        checked={enabled}
        disabled={!supported && !enabled}
        busy={action.busy}
        error={action.error && t('thread.notChanged', { why: action.error.message })}
        onChange={change}
      />
      {own && (
        <Key waits={action.busy} onClick={() => change(null)}>
          {t('thread.backToDefault')}
        </Key>
      )}
    </div>
  );
}
