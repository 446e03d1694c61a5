/**
 * Whether a key belongs to an input method: Enter then takes a Japanese or Chinese conversion, and means nothing else.
 * Some browsers tell it only by the key code.
 */
export const isComposing = ({ nativeEvent }: { nativeEvent: KeyboardEvent }): boolean =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229;
