/*
 * Turns a practice into the record that the About sheet shows. The practice's own page wins over a
 * link built from its video, whereas a video's thumbnail wins over the practice's own art.
 */
import type { PracticeItem } from '~/core/api/media/practice';
import { youtubeThumbUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { lengthText, stylePathOf, stylePathText } from '~/media/practice/practiceItems';
import type { AboutItem } from '~/media/sheets/about/aboutItem';

/** What the About sheet shows of a practice. */
export function practiceAbout(item: PracticeItem): AboutItem {
  const { title, teacher, benefit, youtube_id: videoId } = item;
  return {
    kind: 'practice',
    title,
    teacher,
    benefit,
    uri: item.page || (videoId && youtubeWatchUrl(videoId)),
    art: videoId ? youtubeThumbUrl(videoId) : item.art_large || item.art,
    style: stylePathText(stylePathOf(item)),
    length: lengthText(item),
  };
}
