/** 72 points are 96 pixels: "96.0px". */
export function pointsToPixels(points: number | string): string {
  const value = typeof points === 'number' ? points : parseFloat(points);
  if (Number.isNaN(value)) throw new Error('Invalid pixel value');
  return `${((value * 96) / 72).toFixed(1)}px`;
}
