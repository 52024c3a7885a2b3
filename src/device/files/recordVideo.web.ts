/** Browsers open a phone's camera right after a tap, or not at all. */
export const RECORDING_COUNTDOWN_SECONDS = 0;

/** A computer would only ask for a file. */
export const canRecordVideo = () => matchMedia('(hover: none) and (pointer: coarse)').matches;

/** The phone's own camera app takes it. */
export const requestCameraAccess = async () => true;
