/** Whether a trip is under way, for which the map must outlive its page. This app gives no guidance, so none ever is. */
export const useTripKept = () => false;
