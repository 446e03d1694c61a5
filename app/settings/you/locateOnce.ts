const options = { enableHighAccuracy: false, timeout: 15_000, maximumAge: 600_000 };

/** One rough position of this device; none if it cannot be had. */
export const locateOnce = () =>
  new Promise<{ lat: number; lon: number } | undefined>((resolve) => {
    if (!navigator.geolocation) return resolve(undefined);
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lon: coords.longitude }),
      () => resolve(undefined),
      options,
    );
  });
