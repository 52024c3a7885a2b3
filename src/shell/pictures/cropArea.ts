export interface Size {
  width: number;
  height: number;
}
export interface Point {
  x: number;
  y: number;
}
/** Width to height, such as 16:9. */
export type AspectRatio = readonly [width: number, height: number];

export const MAX_ZOOM = 4;
/** Smaller differences aren't visible. */
const RATIO_TOLERANCE = 0.02;

export const hasAspectRatio = ({ width, height }: Size, [ratioWidth, ratioHeight]: AspectRatio) =>
  Math.abs((width * ratioHeight) / (height * ratioWidth) - 1) < RATIO_TOLERANCE;

const clamp = (value: number, max: number) => Math.min(Math.max(0, value), Math.max(0, max));

/** Returns the largest area with this aspect ratio, divided by the zoom. */
export function cropArea(picture: Size, [ratioWidth, ratioHeight]: AspectRatio, middle: Point, zoom = 1) {
  const unit =
    Math.min(picture.width / ratioWidth, picture.height / ratioHeight) /
    Math.min(Math.max(1, zoom), MAX_ZOOM);
  const width = ratioWidth * unit;
  const height = ratioHeight * unit;
  return {
    x: clamp(middle.x - width / 2, picture.width - width),
    y: clamp(middle.y - height / 2, picture.height - height),
    width,
    height,
  };
}

export type CropArea = ReturnType<typeof cropArea>;
