import { VideoLinkCards } from '~/conversation/cards/video/VideoLinkCards';
import type { PartRenderers } from '~/conversation/kit/MessageParts';
import { ApprovalToolPart } from '~/conversation/questions/ApprovalToolPart';
import { AskToolPart } from '~/conversation/questions/AskToolPart';
import { approvalTool, questionTool } from '~/conversation/timeline/MessageConverter';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { lazyPart } from '~/lib/async/lazyPart';
import { MessagePicture } from './MessagePicture';
import './parts.css';
import { TextPart } from './TextPart';
import { ThinkingPart, ToolStep, WorkGroup } from './work';

const RoomMediaPart = lazyPart(async () => (await import('~/conversation/cards/media/RoomMediaPart')).RoomMediaPart);

const files = (paths: string[]) => <FileChipList chips={chipsFromPaths(paths)} className="in-message" />;

const TextWithVideos = ({ text }: { text: string }) => (
  <>
    <TextPart text={text} />
    <VideoLinkCards text={text} />
  </>
);

/** The renderers for the parts of a reply. */
export const partRenderers: PartRenderers = {
  text: TextWithVideos,
  reasoning: ThinkingPart,
  image: ({ image }) => <MessagePicture src={image} />,
  'data-picture': ({ data }) => <MessagePicture src={data.src} />,
  'data-files': ({ data }) => files(data.paths),
  'data-media': RoomMediaPart,
  tools: { [questionTool]: AskToolPart, [approvalTool]: ApprovalToolPart },
  tool: ToolStep,
  group: WorkGroup,
};

/** The same for the user's own messages, whose text carries the paths of the attached files. */
export const userPartRenderers: PartRenderers = {
  ...partRenderers,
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
