/*
 * Shows a Facebook video as a card and picks the way to play it from what the link preview says. A
 * public video opens in the embedded viewer, while a non-public one goes through the shell's
 * signed-in window if that is offered, and otherwise to the external address. The signed-in action
 * is built once and shared by the play key, the card's second key and the viewer.
 */
import { useState } from 'react';
import type { fetchLinkPreview } from '~/core/api/media/mediaLinks';
import { openExternal } from '~/core/native/links';
import {
  facebookSite,
  isSignedInTo,
  openSiteWindow,
  readItAvailable,
  refreshSiteSignIns,
  signInToSite,
  useSignedInSites,
} from '~/core/native/sites/readIt';
import { useFeature } from '~/core/net/features/featureHooks';
import {
  type FacebookLink,
  facebookEmbedUrl,
  facebookMobileUrl,
  facebookRoot,
  resolvedFacebookHref,
} from '~/files/video/videoLinks';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import { OpenKey, PlayKey } from './cardKeys';

/** Opens the video in the shell's signed-in window, after signing in there when needed. */
async function openSignedIn(href: string, done: string): Promise<void> {
  if (!isSignedInTo(facebookRoot)) {
    await signInToSite(facebookRoot, done);
    // The check below reads the recorded sign-ins, so they have to be refreshed first.
    await refreshSiteSignIns([facebookSite]);
  }
  // Asked again because the window can be closed without signing in; then no video window opens,
  // and the next press starts over with the sign-in page.
  if (isSignedInTo(facebookRoot)) await openSiteWindow(facebookMobileUrl(href), done);
}

interface FacebookVideoProps {
  link: FacebookLink;
  preview?: Awaited<ReturnType<typeof fetchLinkPreview>>;
}

/** The content of a Facebook card. Only public videos play in the app; the others open signed in, or outside. */
export function FacebookVideo({ link, preview }: FacebookVideoProps) {
  const t = useTranslate();
  const [viewerOpen, setViewerOpen] = useState(false);
  // Follows the recorded sign-ins, so the key's label changes once a sign-in has been noticed.
  const signedIn = useSignedInSites().includes(facebookSite);
  const offersSignedIn = useFeature('signed_in') && readItAvailable();
  const siteWindow = useAction({ quiet: true });

  const name = preview?.title || t('composer.facebookVideo');
  // The preview can replace a short address: fb.watch/abc with a preview of facebook.com/reel/12
  // opens as reel/12. Opening outside keeps the link as it was sent.
  const href = resolvedFacebookHref(link, preview?.url);
  // Only an explicit false counts. While the preview is loading, or when there is none, the video
  // is treated as public and the viewer opens.
  const notPublic = preview?.embeddable === false;
  const note = notPublic ? t('composer.facebookNotPublic') : undefined;
  const open = { label: t('composer.openInFacebook'), url: link.url };
  const signed = offersSignedIn
    ? {
        label: t(signedIn ? 'composer.openSignedIn' : 'composer.signInToFacebook'),
        run: () => void siteWindow.run('open', () => openSignedIn(href, t('composer.browserDone'))),
      }
    : undefined;

  // The note and this choice rest on the same flag, so a card that says the video is not public
  // does not open the viewer from its play key.
  const play = () => {
    if (!notPublic) setViewerOpen(true);
    else if (signed) signed.run();
    else void openExternal(link.url);
  };

  return (
    <>
      <PlayKey
        name={name}
        title={preview?.title || link.url}
        site="Facebook"
        poster={<b className="initials" data-initials="f" />}
        note={note}
        onClick={play}
      >
        {note && (
          <small className="video-link-note" data-testid="video-link-not-public">
            {note}
          </small>
        )}
      </PlayKey>
      <div className="video-link-keys">
        <OpenKey {...open} />
        {signed && (
          <Key look="quiet" data-testid="video-link-signed" data-signed-in={signedIn ? '1' : '0'} onClick={signed.run}>
            {signed.label}
          </Key>
        )}
      </div>
      {viewerOpen && (
        <LazyMediaViewer
          alt={name}
          caption={preview?.title}
          embed={{
            src: facebookEmbedUrl(href),
            tall: link.tall,
            hint: t('composer.facebookPublicOnly'),
            also: signed,
            open,
          }}
          onClose={() => setViewerOpen(false)}
        />
      )}
    </>
  );
}
