import { type ComponentType, useContext, useState } from 'react';
import { AskedPart } from '~/conversation/questions/AskedPart';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { type ContentPart, groupMessageParts, type TextContent } from '~/conversation/timeline/convertMessage';
import { useShowAmbient } from '~/core/device/switches';
import { splitSharedFiles } from '~/core/model/sharedFiles';
import { isWebAddress } from '~/core/native/webAddress';
import { chipsFromPaths } from '~/files/chips/fileChip';
import { useTranslate } from '~/i18n/runtime';
import { FileChips, RoomMedia, VideoLinks } from './fileParts';
import { NotesInSightContext, useNotesInSight } from './notesInSight';
import { TextPart } from './TextPart';
import { ThinkingPart, ToolStep, WorkGroup } from './work';
import './parts.css';

const mayOpen = (address: string) => isWebAddress(address) || /^(blob:|data:image\/)/i.test(address);

function OpenablePicture({ src, alt }: { src: string; alt: string }) {
  const picture = <img src={src} alt={alt} loading="lazy" />;
  if (!mayOpen(src)) return picture;
  return (
    <a className="message-picture" href={src} target="_blank" rel="noreferrer">
      {picture}
    </a>
  );
}

/** A picture that is part of the content. The first tap enlarges it, the next opens it in a new window. */
function Figure({ src }: { src: string }) {
  const t = useTranslate();
  const [large, setLarge] = useState(false);
  if (large) return <OpenablePicture src={src} alt={t('thread.figure')} />;
  return (
    <button type="button" className="message-figure" aria-label={t('thread.openFigure')} onClick={() => setLarge(true)}>
      <img src={src} alt={t('thread.figure')} loading="lazy" />
    </button>
  );
}

/** A reply's picture. Decorative ones show only when the user has switched them on. */
function MessagePicture({ src }: { src: string }) {
  const figure = useRowItem().message?.spoken?.figure;
  const ambient = useShowAmbient();
  if (figure) return <Figure src={src} />;
  return ambient ? <OpenablePicture src={src} alt="" /> : null;
}

function TextWithVideos(part: TextContent) {
  const showsNotes = useContext(NotesInSightContext) !== undefined;
  if (part.isNote && !showsNotes) return <ThinkingPart {...part} />;
  return (
    <>
      <TextPart {...part} />
      <VideoLinks text={part.text} />
    </>
  );
}

const files = (paths: string[]) => <FileChips chips={chipsFromPaths(paths)} className="in-message" />;

type PartRenderers = { [Type in ContentPart['type']]: ComponentType<Extract<ContentPart, { type: Type }>> };

/** The renderers for the parts of a reply. */
export const partRenderers: PartRenderers = {
  text: TextWithVideos,
  reasoning: ThinkingPart,
  step: ToolStep,
  question: AskedPart,
  picture: MessagePicture,
  media: RoomMedia,
  files: ({ paths }) => files(paths),
};

/** What draws the parts of the user's own messages, whose text carries the paths of the attached files. */
export const userPartRenderers: PartRenderers = {
  ...partRenderers,
  text(part) {
    const shared = splitSharedFiles(part.text);
    return (
      <>
        {shared.words && <TextWithVideos {...part} text={shared.words} />}
        {files(shared.files)}
      </>
    );
  },
};

function Part({ part, renderers }: { part: ContentPart; renderers: PartRenderers }) {
  const Renderer = renderers[part.type] as ComponentType<ContentPart>;
  return <Renderer {...part} />;
}

/** The content of the current message, with each run of the agent's work folded into one line. */
export function MessageParts({ renderers }: { renderers: PartRenderers }) {
  const { content, status } = useMessage();
  const watch = useNotesInSight(status === 'running');
  // One flat list: within a list of its own, a part would be drawn anew as soon as others are folded.
  const list = groupMessageParts(content, watch !== undefined).flatMap(({ groupKey, indices }) => {
    const parts = indices.map((at) => content[at]).filter((part) => part !== undefined);
    const rendered = parts.map((part, at) => (
      <Part key={part.place ?? `${part.type}:${indices[at]}`} part={part} renderers={renderers} />
    ));
    if (!groupKey) return rendered;
    return (
      <WorkGroup key={groupKey} parts={parts}>
        {rendered}
      </WorkGroup>
    );
  });
  return <NotesInSightContext value={watch}>{list}</NotesInSightContext>;
}
