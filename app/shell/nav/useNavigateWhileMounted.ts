import { useEffect, useRef } from 'react';
import { type NavigateFunction, type NavigateOptions, type To, useNavigate } from 'react-router';

/** `useNavigate` for use after a request: an answer that arrives once the user has left does not take them anywhere. */
export function useNavigateWhileMounted(): NavigateFunction {
  const navigate = useNavigate();
  const mounted = useRef(false);
  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);
  return (to: To | number, options?: NavigateOptions) => {
    if (!mounted.current) return;
    return typeof to === 'number' ? navigate(to) : navigate(to, options);
  };
}
