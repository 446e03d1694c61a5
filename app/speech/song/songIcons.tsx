import { Heart } from 'lucide-react';

export {
  ArrowLeftRight as SwitchIcon,
  ArrowRightToLine as KeepIcon,
  Ban as DislikeIcon,
  BoomBox as RadioIcon,
  Disc3 as VersionsIcon,
  ListMusic as BedIcon,
  Volume2 as VolumeIcon,
} from 'lucide-react';

/** A heart, filled when `on`. */
export const LikeIcon = ({ on = false }: { on?: boolean }) => <Heart fill={on ? 'currentColor' : 'none'} />;
