export function prefetchImage(url: string): Promise<unknown> {
  const picture = new Image();
  picture.src = url;
  return picture.decode();
}
