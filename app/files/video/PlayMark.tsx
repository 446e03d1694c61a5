import { Play } from 'lucide-react';
import './PlayMark.css';

/** The play sign in the middle of a video's poster. Its parent must be positioned. */
export const PlayMark = () => (
  <span className="play-mark" aria-hidden="true">
    <Play fill="currentColor" />
  </span>
);
