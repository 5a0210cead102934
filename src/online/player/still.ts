/** What a video element or a canvas shows now, as a data address. */
export function jpegOf(source: CanvasImageSource, size: { width: number; height: number }, quality: number): string {
  const canvas = Object.assign(document.createElement("canvas"), size);
  canvas.getContext("2d")?.drawImage(source, 0, 0, size.width, size.height);
  return canvas.toDataURL("image/jpeg", quality);
}
