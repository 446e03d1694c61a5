/*
 * Builds a fold of switches for the server's music settings and saves each one as it is flipped.
 * Switches are drawn from what the server lists, so a setting it leaves out has no switch. The
 * values come from a store that other controls share, and while a save runs every switch here is
 * busy.
 */
import { useTranslate } from '~/i18n/runtime';
import { storedFlag } from '~/lib/store';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Note } from '~/shell/ui/Note';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { PlayerFold } from './PlayerFold';
import { useMusicBedSettings } from './useMusicBedSettings';

/**
 * Created outside the component, so the open state outlives a closed player.
 */
const singOpen = storedFlag('mivora.playerSingOpen', true);

/** Intro, outro and tune, in the order in which they are listed. */
const switchIds = ['sing_in', 'vocal', 'tune'];

/** The fold that switches the songs before and after replies; nothing on a server without outros. */
export function SingSettings() {
  const t = useTranslate();
  const bed = useMusicBedSettings();
  // Also null while the settings load, since `find` has nothing to return then. The hooks stay
  // above this line because React needs them called on each render.
  if (bed.find('vocal')?.kind !== 'bool') return null;
  // `?? []` makes flatMap skip an id the server doesn't list. Starting from `switchIds` keeps its
  // order, whatever order the server answers in.
  const switches = switchIds.flatMap((id) => bed.find(id) ?? []).filter(({ kind }) => kind === 'bool');
  const tune = bed.find('tune');
  return (
    <PlayerFold title={t('speech.singItOut')} openStore={singOpen} testId="player-sing">
      {switches.map(({ id, label, hint, value }) => (
        <div key={id} title={hint} onPointerDownCapture={preventWhileKeyboardUp}>
          <SwitchRow
            label={label}
            checked={value === true}
            busy={bed.saving}
            onChange={(on) => bed.save(id, on)}
            testId={`player-sing-${id}`}
          />
        </div>
      ))}
      {tune?.value === true && tune.hint && (
        <p className="hint" data-testid="player-sing-hint">
          {tune.hint}
        </p>
      )}
      {bed.error && <Note failed>{bed.error}</Note>}
    </PlayerFold>
  );
}
