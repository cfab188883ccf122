export default import.meta.glob(
  ['./{routes,controllers,templates}/invention.{ts,gts}', './{routes,controllers,templates}/invention/**/*.{ts,gts}', '!**/*.test.*'],
  { eager: true, base: '../' },
);
