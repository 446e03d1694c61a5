/**
 * Whether a key press belongs to an input method, where Enter only confirms a Japanese or Chinese conversion. Some
 * browsers signal that only through the key code.
 */
export const isComposing = ({ nativeEvent }: { nativeEvent: KeyboardEvent }): boolean =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229;
