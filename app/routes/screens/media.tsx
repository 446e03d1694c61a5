import { useServiceKey } from '~/core/net/routing/serviceServers';
import { MediaPage } from '~/media/page/MediaPage';

/** The page starts anew when its things come from another server, whose player and lists are others. */
export default function Media() {
  return <MediaPage key={useServiceKey()} />;
}
