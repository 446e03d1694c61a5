/**
 * English map texts, the pattern for the other languages: a changed key or placeholder here has to
 * change in each of them.
 */
export const maps = {
  'map.cannotDraw': "The map can't be drawn on this device. What it shows is listed below.",
  'map.speedNow': 'Going {n} km/h: tap to go back to where you are',
  'map.kmh': 'km/h',
  'map.chosenPlace': 'The chosen place',
  'map.backToMe': 'Back to where you are',
  'map.noLocation': "Couldn't get your location. Check that Mivora may use it, then try again.",
};
