import { useNavigateWhileMounted } from '~/shell/nav/useNavigateWhileMounted';

/** Returns a function that closes a sheet and then goes to a page, passing a thread's title along if one is given. */
export function useOpenFromSheet(onClose: () => void) {
  const navigate = useNavigateWhileMounted();
  return (path: string, title?: string) => {
    onClose();
    void navigate(path, { state: title ? { title } : undefined });
  };
}
