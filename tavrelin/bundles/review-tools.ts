export default import.meta.glob(
  ['./{routes,controllers,templates}/review/tools.{ts,gts}', './{routes,controllers,templates}/review/tools/**/*.{ts,gts}', '!**/*.test.*'],
  { eager: true, base: '../' },
);
