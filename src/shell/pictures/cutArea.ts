export interface Size {
  width: number;
  height: number;
}
export interface Point {
  x: number;
  y: number;
}
/** Width to height. */
export type Shape = readonly [width: number, height: number];

export const CLOSEST = 4;
/** Nobody sees less. */
const SAME = 0.02;

export const hasShape = ({ width, height }: Size, [across, down]: Shape) =>
  Math.abs((width * down) / (height * across) - 1) < SAME;

const within = (value: number, most: number) => Math.min(Math.max(0, value), Math.max(0, most));

/** The part of a picture that a frame of this shape shows: as large as it can be, divided by how close one looks. */
export function cutArea(picture: Size, [across, down]: Shape, middle: Point, zoom = 1) {
  const unit = Math.min(picture.width / across, picture.height / down) / Math.min(Math.max(1, zoom), CLOSEST);
  const width = across * unit;
  const height = down * unit;
  return {
    x: within(middle.x - width / 2, picture.width - width),
    y: within(middle.y - height / 2, picture.height - height),
    width,
    height,
  };
}

export type Area = ReturnType<typeof cutArea>;
