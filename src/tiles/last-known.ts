import { useRef } from 'preact/hooks';

/** The value, or the last one that there was: a hub may leave out what hasn't changed. */
export function useLastKnown<Value>(value: Value | undefined): Value | undefined {
  const last = useRef(value);
  last.current = value ?? last.current;
  return last.current;
}
