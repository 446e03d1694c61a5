/*
 * Shows one digest as a row with a play key, a title and, until it has been heard, a dot. Playing
 * happens on the server that the digest came from, and the row assumes success until the answer
 * says otherwise. The title is a link only if the digest has a number and the app has a screen for
 * its address.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import type { Digest } from '~/core/api/server/alerts';
import { withQuery } from '~/core/net/call';
import { usePageServer } from '~/core/net/pageServer';
import { useTranslate } from '~/i18n/runtime';
import { hasScreen } from '~/shell/nav/hasScreen';
import { Key } from '~/shell/ui/Key';
import { PlayIcon } from '~/speech/player/kit/playIcons';
import { replayOnServer } from '~/speech/store/speech';
import { Age, LabelledDot, ServerChip } from './rowParts';

/** A summary that the server has recorded, with a key that plays it. */
export function DigestRow({ digest, now }: { digest: Digest; now: number }) {
  const t = useTranslate();
  const [played, setPlayed] = useState(false);
  const { n, title, speech, server } = digest;
  const page = usePageServer();
  // Compared with undefined, so that a digest numbered 0 would get its address too.
  const address = n !== undefined && withQuery(`/digests/${n}`, { server: server?.base });

  const play = async () => {
    if (!speech) return;
    // Set before the request, so the dot goes at the press and not after the wait.
    setPlayed(true);
    const answer = await replayOnServer(server?.base ?? page, speech.id);
    // No answer, or one with an error, brings the dot back.
    if (!answer || answer.error) setPlayed(false);
  };
  const label = t(speech ? 'home.digestPlay' : 'home.digestPreparing', { title });
  return (
    <li className="dash-digest" data-digest={digest.id}>
      <Key look="icon" disabled={!speech} aria-label={label} title={label} onClick={play}>
        <PlayIcon />
      </Key>
      {address && hasScreen(address) ? (
        <Link className="dash-title" to={address}>
          {title}
        </Link>
      ) : (
        <span className="dash-title">{title}</span>
      )}
      <ServerChip server={server} />
      {speech && !speech.heard && !played && <LabelledDot className="live" label={t('home.notHeardYet')} />}
      <Age at={digest.changed_at} now={now} />
    </li>
  );
}
