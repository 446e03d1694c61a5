/*
 * Draws the head of a profile page from plain props: a back key, the photo with name and facts,
 * then the description, links and chips. Parts without content are left out, so a caller can pass
 * what has loaded so far. The only state kept here is whether a long description is unfolded;
 * going back is left to the caller.
 */
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { openExternal } from '~/core/native/links';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { revealOpened } from '~/lib/dom/layout';
import { OutsideKey } from '~/media/ui/OutsideKey';
import { Key } from '~/shell/ui/Key';
import { ProfilePhoto } from './ProfilePhoto';
import './profileCard.css';

/**
 * Counted in string length: a text of 240 is shown whole, one of 241 starts folded.
 */
const foldAbove = 240;

/**
 * The whole text is in the paragraph either way; folding only adds a class, so the stylesheet
 * decides how much is seen.
 */
function Description({ text }: { text: string }) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const isLong = text.length > foldAbove;
  return (
    <div>
      <p className={classNames('profile-about', isLong && !open && 'folded')}>{text}</p>
      {isLong && (
        <Key look="link" aria-expanded={open} onClick={() => setOpen(!open)}>
          {t(open ? 'media.profileLess' : 'media.profileMore')}
        </Key>
      )}
    </div>
  );
}

interface ProfileCardProps {
  name: string;
  photo?: string;
  photoLarge?: string;
  region?: string;
  /**
   * Joined into one line with dots between them.
   */
  facts?: readonly string[];
  description?: string;
  /**
   * The url serves as the React key, so it must be unique in the list. An empty label shows the
   * url instead.
   */
  links?: readonly { label: string; url: string }[];
  /** A line about the user's own plays. */
  mine?: string;
  /**
   * Each chip's text is also its React key, so two equal chips would clash.
   */
  chips?: readonly string[];
  /** A key of the page's own, shown before the links. */
  action?: ReactNode;
  backLabel: string;
  onBack: () => void;
}

/** The head of the page of a person, a channel or a group such as a genre. */
export function ProfileCard(props: ProfileCardProps) {
  // The empty defaults let the length checks below treat a missing list like an empty one.
  const { name, photo, photoLarge, region, facts = [], description, links = [], mine, chips = [] } = props;
  return (
    <div ref={revealOpened} className="media-profile">
      <Key look="quiet" className="profile-back" onClick={() => props.onBack()}>
        <ArrowLeft size="1.1em" aria-hidden /> {props.backLabel}
      </Key>
      <div className="profile-who">
        <ProfilePhoto name={name} photo={photo} large={photoLarge} />
        <div>
          <h2>{name}</h2>
          {region && <p>{region}</p>}
          {facts.length > 0 && <p className="hint">{facts.join(' · ')}</p>}
          {mine && <p className="profile-mine">{mine}</p>}
        </div>
      </div>
      {description && <Description text={description} />}
      {(props.action || links.length > 0) && (
        <div className="profile-links">
          {props.action}
          {links.map(({ label, url }) => (
            <OutsideKey key={url} url={url} open={openExternal}>
              {label || url}
            </OutsideKey>
          ))}
        </div>
      )}
      {chips.length > 0 && (
        <p className="profile-chips">
          {chips.map((chip) => (
            <span key={chip} className="badge">
              {chip}
            </span>
          ))}
        </p>
      )}
    </div>
  );
}
