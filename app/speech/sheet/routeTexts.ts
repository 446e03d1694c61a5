/*
 * Turns an audio route into the words and the on state of the route pills, falling back to general
 * names where the device gives none.
 */
import type { AudioRouteState } from '~/core/native/speech/audioRoute';
import type { Translate } from '~/i18n/runtime';

/** How the phone's audio route reads on its three pills. */
export function routeTexts(t: Translate, route: AudioRouteState) {
  const { mic, speaker, micName, outputKind } = route;
  const output = route.outputName || t(outputKind === 'external' ? 'speech.outputExternal' : 'speech.outputBluetooth');
  const headset = micName || t('speech.outputBluetooth');
  const earbudsMic = route.headsetMic ? headset : t('speech.whereEarbudsAway', { device: headset });
  const automatic = outputKind ? t('speech.speakerAutomaticDevice', { device: output }) : t('speech.speakerAutomatic');
  // Without microphone support, the speaker alone decides `onEarbuds`. Any speaker value but
  // `phone` reads as automatic.
  return {
    device: micName || output,
    onEarbuds: speaker === 'earbuds' && (mic === 'earbuds' || !route.micSupported),
    mic: t('speech.micIs', { where: mic === 'earbuds' ? earbudsMic : t('speech.wherePhone') }),
    speaker: t('speech.speakerIs', { where: speaker === 'phone' ? t('speech.wherePhone') : automatic }),
  };
}
