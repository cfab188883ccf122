export default import.meta.glob(
  ['./{routes,controllers,templates}/new-file.{ts,gts}', './{routes,controllers,templates}/new-file/**/*.{ts,gts}', '!**/*.test.*'],
  { eager: true, base: '../' },
);
