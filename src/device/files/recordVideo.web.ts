/** No countdown: browsers open the camera only directly after a tap. */
export const RECORDING_COUNTDOWN_SECONDS = 0;

/** Returns false in desktop browsers, which would open a file dialog instead of a camera. */
export const canRecordVideo = () => matchMedia('(hover: none) and (pointer: coarse)').matches;

/** Returns true: the phone's camera app records the video, so the page needs no permission. */
export const requestCameraAccess = async () => true;
