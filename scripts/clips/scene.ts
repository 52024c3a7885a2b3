export const WIDTH = 540;
export const HEIGHT = 960;

/** The state of a frame: the elapsed part of the clip (0 to 1) and the beats since its start. */
export interface FrameState {
  context: OffscreenCanvasRenderingContext2D;
  picture: ImageBitmap;
  frameProgress: number;
  beat: number;
}
export type FrameEffect = (state: FrameState) => void;

const STRIP_WIDTH = 6;
const FULL_TURN = 2 * Math.PI;
/** Returns a value that is 0 on each beat and peaks between two. */
const beatBounce = (beat: number) => Math.abs(Math.sin(Math.PI * beat));
const pseudoRandom = (seed: number) => {
  const value = Math.sin(seed * 127.1) * 43_758.5453;
  return value - Math.floor(value);
};

/** Shows the whole picture with a slight camera movement. */
export const whole: FrameEffect = ({ context, picture, frameProgress }) => {
  const more = 1.05 + 0.02 * Math.sin(FULL_TURN * frameProgress);
  const [width, height] = [WIDTH * more, HEIGHT * more];
  const x = (WIDTH - width) / 2 + 5 * Math.sin(2 * FULL_TURN * frameProgress);
  context.drawImage(picture, x, (HEIGHT - height) / 2, width, height);
};

/** Shows the picture without movement: detailed pictures would need too many bytes otherwise. */
export const staticPicture: FrameEffect = ({ context, picture }) =>
  context.drawImage(picture, 0, 0, WIDTH, HEIGHT);

/** Stretches vertical strips of the picture below a line up and down, like dancing people. */
export const dancingCrowd =
  (from: number, distance = 12, to = 1): FrameEffect =>
  ({ context, beat }) => {
    const top = Math.round(from * HEIGHT);
    const height = Math.round((to - from) * HEIGHT);
    const canvas = context.canvas;
    const copy = new OffscreenCanvas(WIDTH, height);
    copy.getContext('2d')!.drawImage(canvas, 0, top, WIDTH, height, 0, 0, WIDTH, height);
    for (let x = 0; x < WIDTH; x += STRIP_WIDTH) {
      const up = distance * beatBounce(beat / 2 + 0.12 * Math.sin(x / 70)) * (0.65 + 0.35 * Math.sin(x / 41));
      context.drawImage(copy, x, 0, STRIP_WIDTH, height, x, top - up, STRIP_WIDTH, height + up);
    }
  };

/** Distorts part of the picture like water or hot air. */
export const ripple =
  (from: number, to: number, distance: number): FrameEffect =>
  ({ context, frameProgress }) => {
    const copy = new OffscreenCanvas(WIDTH, HEIGHT);
    copy.getContext('2d')!.drawImage(context.canvas, 0, 0);
    for (let y = from * HEIGHT; y < to * HEIGHT; y += 4) {
      const depth = Math.sin((Math.PI * (y / HEIGHT - from)) / (to - from));
      const x = distance * depth * Math.sin(y / 17 + 3 * FULL_TURN * frameProgress);
      context.drawImage(copy, 0, y, WIDTH, 4, x, y, WIDTH, 4);
    }
  };

/** Draws swinging beams of light from above. */
export const lightBeams =
  (...colors: string[]): FrameEffect =>
  ({ context, frameProgress, beat }) => {
    context.globalCompositeOperation = 'lighter';
    colors.forEach((color, index) => {
      const x = ((index + 0.5) / colors.length) * WIDTH;
      const beamEnd = x + 260 * Math.sin(FULL_TURN * frameProgress + index * 1.7);
      const light = context.createLinearGradient(x, 0, beamEnd, HEIGHT * 0.85);
      light.addColorStop(0, color);
      light.addColorStop(1, 'transparent');
      context.globalAlpha = 0.25 + 0.3 * beatBounce(beat / 2 + index / 2);
      context.fillStyle = light;
      context.beginPath();
      context.moveTo(x - 6, 0);
      context.lineTo(x + 6, 0);
      context.lineTo(beamEnd + 90, HEIGHT * 0.85);
      context.lineTo(beamEnd - 90, HEIGHT * 0.85);
      context.fill();
    });
    context.globalAlpha = 1;
    context.globalCompositeOperation = 'source-over';
  };

interface ParticleOptions {
  colors: string[];
  count: number;
  size: number;
  /** How often each particle crosses the picture; negative values rise. */
  crossings: number;
  round?: boolean;
}

/** Draws particles in the air: confetti, embers, foam. */
export const particles =
  ({ colors, count, size, crossings, round }: ParticleOptions): FrameEffect =>
  ({ context, frameProgress }) => {
    for (let particle = 0; particle < count; particle++) {
      const distance = pseudoRandom(particle) + crossings * frameProgress;
      const y = (distance - Math.floor(distance)) * (HEIGHT + 40) - 20;
      const x =
        pseudoRandom(particle + 99) * WIDTH +
        26 * Math.sin(FULL_TURN * (frameProgress + pseudoRandom(particle + 7)));
      context.fillStyle = colors[particle % colors.length];
      context.globalAlpha = 0.45 + 0.5 * pseudoRandom(particle + 31);
      const wide = size * (0.5 + pseudoRandom(particle + 3));
      context.beginPath();
      if (round) context.arc(x, y, wide / 2, 0, FULL_TURN);
      else
        context.rect(
          x,
          y,
          wide,
          wide * (0.3 + 0.7 * Math.abs(Math.sin(FULL_TURN * (2 * frameProgress + pseudoRandom(particle))))),
        );
      context.fill();
    }
    context.globalAlpha = 1;
  };

/** Draws lamps that pulse with the music. */
export const glow =
  (color: string, ...lamps: [x: number, y: number, radius: number][]): FrameEffect =>
  ({ context, beat }) => {
    context.globalCompositeOperation = 'lighter';
    lamps.forEach(([x, y, radius], index) => {
      const light = context.createRadialGradient(x, y, 0, x, y, radius);
      light.addColorStop(0, color);
      light.addColorStop(1, 'transparent');
      context.globalAlpha = 0.2 + 0.45 * beatBounce(beat / 2 + index / lamps.length);
      context.fillStyle = light;
      context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
    });
    context.globalAlpha = 1;
    context.globalCompositeOperation = 'source-over';
  };

/** Rotates a round part of the picture, such as a record or a plate. */
export const spinningDisc =
  (x: number, y: number, radius: number, times: number): FrameEffect =>
  ({ context, frameProgress }) => {
    const copy = new OffscreenCanvas(2 * radius, 2 * radius);
    copy.getContext('2d')!.drawImage(context.canvas, radius - x, radius - y);
    context.save();
    context.beginPath();
    context.arc(x, y, radius, 0, FULL_TURN);
    context.clip();
    context.translate(x, y);
    context.rotate(FULL_TURN * times * frameProgress);
    context.drawImage(copy, -radius, -radius);
    // Draw two reflections: the rotation of a uniform disc would be invisible.
    context.fillStyle = 'rgba(255,255,255,0.09)';
    for (const side of [0, Math.PI]) {
      context.beginPath();
      context.moveTo(0, 0);
      context.arc(0, 0, radius, side, side + 0.5);
      context.fill();
    }
    context.restore();
  };

/** Moves a ball from one end of the field to the other, above the players. */
export const flyingBall: FrameEffect = ({ context, frameProgress }) => {
  const progress = Math.min(1, frameProgress * 1.6);
  const x = 120 + 300 * progress;
  const y = 720 - 520 * Math.sin(Math.PI * progress * 0.8);
  const radius = 7 + 13 * Math.sin(Math.PI * progress);
  context.fillStyle = '#ffffff';
  context.beginPath();
  context.arc(x, y, radius, 0, FULL_TURN);
  context.fill();
  context.fillStyle = '#1b1b22';
  for (let spot = 0; spot < 3; spot++) {
    const rotation = 12 * progress + (spot * FULL_TURN) / 3;
    context.beginPath();
    context.arc(
      x + radius * 0.55 * Math.cos(rotation),
      y + radius * 0.55 * Math.sin(rotation),
      radius * 0.24,
      0,
      FULL_TURN,
    );
    context.fill();
  }
};
