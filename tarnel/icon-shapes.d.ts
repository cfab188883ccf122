/** Outlines by icon and size, made when the pages are built. */
declare module 'virtual:icon-shapes' {
  const shapes: Record<string, Record<16 | 20, string | undefined>>;
  export default shapes;
}
