/*
 * Lists the outputs on which one server can play its spoken replies, and sends the user's choice
 * to that server. The sheet loads the outputs, takes the speech channel and turns its options into
 * rows. The answer to a choice is written into the loaded data, so the rows change without another
 * read. Outside the native app and the demo, a further row turns this browser into a speaker and
 * then has the list read again after short delays.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import {
  type AudioOutput,
  fetchAudioTargets,
  setAudioTarget,
  useWithChosenOutputs,
} from '~/core/api/speech/audioOutputs';
import { isNative } from '~/core/device/bridge';
import { usePageServer } from '~/core/net/pageServer';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { SpeakerIcon } from '~/speech/player/kit/icons';
import { setWebSpeakHere, useWebSpeakHere } from './webSpeakHere';
import './output.css';

/** The server needs a moment to learn of a new speaker, so the outputs are read again twice. */
const reloadsAfterMs = [1_500, 6_000];

/** Offers to make this browser a speaker, until it is one. */
function SpeakHereRow({ onMayBeListed }: { onMayBeListed: () => void }) {
  const t = useTranslate();
  const speakHere = useWebSpeakHere();
  const [pressed, setPressed] = useState(false);
  // An effect event calls the newest callback without being a dependency. Otherwise a parent that
  // passes a new function on a render would clear the timers and start the waits again.
  const reload = useEffectEvent(onMayBeListed);
  useEffect(() => {
    if (!pressed) return;
    const timers = reloadsAfterMs.map((ms) => setTimeout(() => reload(), ms));
    return () => timers.forEach(clearTimeout);
  }, [pressed]);
  // This comes after the hooks, and the component stays mounted while it draws nothing. So the
  // timers that a press began outlive the row; they are cleared on unmount.
  if (speakHere) return null;

  const turnOn = () => {
    setWebSpeakHere(true);
    setPressed(true);
  };
  return (
    <Key className="speak-here-row" onClick={turnOn}>
      <SpeakerIcon />
      <span>
        {t('thread.speakHereRow')}
        <span className="hint">{t('thread.speakHereRowWhy')}</span>
      </span>
    </Key>
  );
}

/** The output that is chosen. A reply that is being read may still play on the one before. */
const chosenOutput = ({ current, next, default: standard }: AudioOutput) =>
  (next === 'default' ? standard : next) || current;

const choicesOf = (t: Translate, channel: AudioOutput) =>
  channel.options.map(({ name, label, why, available }) => {
    // Both notes can apply: an unavailable default without a why gets the two texts joined by a
    // dot. An available option with neither gets an empty hint.
    const notes = [
      why || (!available && t('thread.notAvailable')),
      name === channel.default && t('thread.outputDefault'),
    ];
    return { value: name, label: label || name, hint: notes.filter(Boolean).join(' · '), disabled: !available };
  });

interface SpeechOutputSheetProps {
  /** The server whose replies they are; the page's own by default. */
  server?: string;
  onClose: () => void;
  /** Called with the new output's name after a change. */
  onChanged?: (label: string) => void;
}

/** Chooses where a server plays the replies. Another one may begin to read while it is open. */
export function SpeechOutputSheet({ server, onClose, onChanged }: SpeechOutputSheetProps) {
  const t = useTranslate();
  const page = usePageServer();
  // The server is fixed when the sheet mounts. If the page moves to another one meanwhile, the
  // list, the changes and the reset still concern the same server.
  const [base] = useState(server ?? page);
  const outputs = useLoad('speech', (signal) => fetchAudioTargets({ server: base, signal }));
  const change = useAction();
  const demo = useDemoMode();
  const channel = useWithChosenOutputs(base, outputs.data)?.channels.speech;
  const chosen = channel && chosenOutput(channel);

  const choose = (name: string | null) => {
    const send = async () => {
      const answer = await setAudioTarget('speech', name, base);
      // An answer may come without options. The known ones are then kept, as the list would
      // otherwise lose its rows.
      const options = answer.options.length > 0 ? answer.options : (channel?.options ?? []);
      outputs.setData(({ channels }) => ({ channels: { ...channels, speech: { ...answer, options } } }));
      // Worked out from the answer, because channel still holds the state from before the request.
      // With next 'default' and default 'device:x' this gives 'device:x', whose label is looked
      // up; without a label the name itself is passed on.
      const output = chosenOutput(answer);
      onChanged?.(options.find((option) => option.name === output)?.label || output);
    };
    return change.run('choose', send, t('thread.speechOutput'));
  };

  return (
    <Sheet
      label={t('thread.speechOutput')}
      className="output-sheet"
      title={t('thread.speechPlaysOn')}
      onClose={onClose}
    >
      <LoadState of={outputs} empty={outputs.data && !channel && t('thread.notAvailable')} />
      {!isNative() && !demo && <SpeakHereRow onMayBeListed={outputs.reload} />}
      {channel && (
        <ChoiceList
          label={t('thread.speechOutput')}
          hideLabel
          hint={t(chosen?.startsWith('device:') ? 'media.whereHint' : 'thread.outputHint')}
          value={chosen}
          options={choicesOf(t, channel)}
          busy={change.busy}
          onChange={choose}
        />
      )}
      <ActionNote of={change} />
      <KeyRow>
        {(channel?.overridden || change.busy) && (
          <Key waits={change.busy} onClick={() => choose(null)}>
            {t('thread.backToDefault')}
          </Key>
        )}
        <Key onClick={() => onClose()}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}
