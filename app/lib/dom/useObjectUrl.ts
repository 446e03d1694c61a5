import { useLayoutEffect, useState } from 'react';

/** An object URL for a blob, revoked when the blob changes or the component unmounts. */
export function useObjectUrl(blob: Blob | null | undefined): string | undefined {
  const [created, setCreated] = useState<{ blob: Blob; url: string }>();
  useLayoutEffect(() => {
    if (!blob) return;
    const url = URL.createObjectURL(blob);
    // biome-ignore lint/nursery/useReactCompiler: a URL created while rendering would leak when the render is discarded
    setCreated({ blob, url });
    return () => {
      URL.revokeObjectURL(url);
      setCreated(undefined);
    };
  }, [blob]);
  return created && created.blob === blob ? created.url : undefined;
}
