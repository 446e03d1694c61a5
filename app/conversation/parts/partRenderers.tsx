/*
 * Two tables map the kinds of message part to the components that draw them, one for replies and
 * one for the user's own messages. The second takes over the first and replaces only the text
 * renderer, so a change to another kind reaches both. Pictures, files and text go through small
 * adapters here, which turn a part's shape into the props of the component behind it.
 */
import { VideoLinkCards } from '~/conversation/cards/video/VideoLinkCards';
import type { PartRenderers } from '~/conversation/kit/MessageParts';
import type { ToolCallPart } from '~/conversation/kit/viewMessage';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { AskToolPart } from '~/conversation/questions/AskToolPart';
import { approvalTool, questionTool } from '~/conversation/timeline/MessageConverter';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { lazyPart } from '~/lib/async/lazyPart';
import { MessagePicture } from './MessagePicture';
import './parts.css';
import { TextPart } from './TextPart';
import { ThinkingPart, ToolStep, WorkGroup } from './work';

/**
 * The import is dynamic, so the code for media is not fetched along with this table.
 */
const LazyRoomMediaPart = lazyPart(
  async () => (await import('~/conversation/cards/media/RoomMediaPart')).RoomMediaPart,
);

/**
 * Shared by the files of a reply and those listed in a user's text, so that both look alike.
 */
const files = (paths: string[]) => <FileChipList chips={chipsFromPaths(paths)} className="in-message" />;

/**
 * Images and picture data differ only in where the address lies. Both end in MessagePicture, which
 * may draw nothing for a decorative one.
 */
const ImagePart = ({ image }: { image: string }) => <MessagePicture src={image} />;
const PicturePart = ({ data }: { data: { src: string } }) => <MessagePicture src={data.src} />;

const TextWithVideos = ({ text }: { text: string }) => (
  <>
    <TextPart text={text} />
    <VideoLinkCards text={text} />
  </>
);

/** A permission that is asked for in the conversation itself. */
const ApprovalToolPart = (call: ToolCallPart) =>
  call.args.approval ? <ApprovalCard approval={call.args.approval} /> : <ToolStep {...call} />;

/** The renderers for the parts of a reply. */
export const partRenderers: PartRenderers = {
  text: TextWithVideos,
  reasoning: ThinkingPart,
  image: ImagePart,
  'data-picture': PicturePart,
  'data-files': ({ data }) => files(data.paths),
  'data-media': LazyRoomMediaPart,
  tools: { [questionTool]: AskToolPart, [approvalTool]: ApprovalToolPart },
  tool: ToolStep,
  group: WorkGroup,
};

/** The same for the user's own messages, whose text carries the paths of the attached files. */
export const userPartRenderers: PartRenderers = {
  ...partRenderers,
  // Being written after the spread, this replaces the text renderer taken over from the table
  // above. The paths are split off first, so that they appear as chips and not among the words. A
  // message that has only files gets no text part.
  text({ text }) {
    const shared = splitSharedFiles(text);
    return (
      <>
        {shared.words && <TextWithVideos text={shared.words} />}
        {files(shared.files)}
      </>
    );
  },
};
